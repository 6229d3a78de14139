/** The thread in which rooms are: designs are large, and reading one takes a while. */
import { parentPort, workerData } from 'node:worker_threads';
import { type NoPlace, Rooms, type Takes } from './live-rooms';
import { recordsIn } from './records';
import { KeptRoom } from './shared-room';

export type ToRooms =
  | ({ t: 'enter'; person: number; code: string } & Takes)
  /** `mayKeep`: there is room on the disk. A large one is answered by "heard". */
  | { t: 'say'; person: number; text: string; mayKeep: boolean; isLarge: boolean }
  | { t: 'leave'; person: number }
  | { t: 'end' };

export type FromRooms =
  | { t: 'send'; people: readonly number[]; text: string }
  | { t: 'close'; person: number; why: NoPlace }
  | { t: 'heard'; person: number }
  | { t: 'grown'; bytes: number }
  /** All is on the disk. */
  | { t: 'ended' };

const tell = (message: FromRooms) => parentPort?.postMessage(message);

const rooms = new Rooms(recordsIn(String(workerData.given), KeptRoom), {
  send: (people, text) => people.length > 0 && tell({ t: 'send', people, text }),
  close: (person, why) => tell({ t: 'close', person, why }),
  grown: (bytes) => tell({ t: 'grown', bytes }),
});

parentPort?.on('message', (message: ToRooms) => {
  switch (message.t) {
    case 'enter':
      rooms.enter(message.person, message.code, message);
      return;
    case 'say': {
      const { isLarge, mayKeep, person, text } = message;
      void rooms.hear(person, text, mayKeep).then(() => isLarge && tell({ t: 'heard', person }));
      return;
    }
    case 'leave':
      rooms.leave(message.person);
      return;
    case 'end':
      void rooms.settle().then(() => tell({ t: 'ended' }));
  }
});
