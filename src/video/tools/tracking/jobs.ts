/** What the thread that follows movement does. It keeps nothing between two pictures. */
import { buffersOf, transfer } from '../../../shell';
import { smallGrey } from './grey-frame';
import { type Area, beginFollowing, type Followed, follow, type Grey, type Manner } from './search';
import { shiftBetween } from './shift';

export const trackingJobs = {
  async grey({ frame, width, height }: { frame: VideoFrame; width: number; height: number }) {
    // The frame was handed over to this thread, so it has to be closed here, even when reading it
    // fails.
    const grey = await smallGrey(frame, width, height).finally(() => frame.close());
    return transfer(grey, buffersOf([grey.data]));
  },
  // One result for each area, in the order given; callers match them by index.
  begin: ({ grey, areas, manner }: { grey: Grey; areas: readonly Area[]; manner: Manner }) =>
    areas.map((area) => beginFollowing(grey, area, manner)),
  // All that is known of the areas travels in `last`, so each call needs the answer to the one
  // before.
  follow: ({ grey, last }: { grey: Grey; last: readonly Followed[] }) =>
    last.map((followed) => follow(grey, followed)),
  shift: ({ before, now }: { before: Grey; now: Grey }) =>
    shiftBetween(before.data, now.data, now.width, now.height),
};
