/** Checking a video before it is posted, posting it, keeping it in the cloud, and asking friends what they think. */
import * as v from 'valibot';
import { CLOUD_KEYS, later, publish, readSetting, writeSetting } from '../../../shell';
import { exportMenu, projectPlaces, projSaveNow, VX, videoTools } from '../../core';
import { GD, isDriveOn, recallAccount } from './drive/account';
import { myReviews } from './review/links';
import { TT } from './tiktok/signed-in';

/**
 * Each module here is loaded by a dynamic import, so the menus below can be set up without its
 * code. What `fn` returns is handed out as the handler in its place.
 */
const check = later(() => import('./check'));
const drive = later(() => import('./drive'));

const review = later(() => import('./review'));

/**
 * `YT_TOKEN` lives inside the module, so it can be published only once that has loaded. `TT` is
 * imported directly and goes out at once in `installPosting`.
 */
const youtube = later(
  () => import('./youtube'),
  ({ YT_TOKEN }) => publish('__velmoranPost', { YT_TOKEN }),
);
const tiktok = later(() => import('./tiktok'));

/** The page has enough to do while it starts. */
const BADGE_MS = 1500;

/** With a sign-in of Google's for this site. */
const hasGoogle = () => CLOUD_KEYS.googleClientId !== '';

function installDrive(): void {
  const vCloud = drive.fn('vCloud');
  projectPlaces.add({
    id: 'drive',
    icon: 'globe',
    // A function, because the wording depends on whether Drive is on at the time of asking.
    label: () => (isDriveOn() ? 'Google Drive' : 'Sync with Google Drive'),
    shown: hasGoogle,
    open: () => void vCloud(),
  });
  // Wraps saving: the project is saved first, and its result is returned whatever Drive does. If
  // the drive module can't be loaded, `catch` gives null and the sync is skipped, so saving
  // doesn't fail for it. When `next` itself fails, no sync is started.
  projSaveNow.extend('Google Drive', (next) => async () => {
    const saved = await next();
    if (isDriveOn()) (await drive.quietly().catch(() => null))?.syncSoon();
    return saved;
  });
  // Drive is asked about only when the time is up, so a page without it never loads the module for
  // a badge. A failed load is passed over in silence.
  setTimeout(() => {
    if (isDriveOn())
      void drive.quietly().then(
        ({ showDriveBadge }) => showDriveBadge(),
        () => {},
      );
  }, BADGE_MS);
  // Comes before the badge's question although it stands below it: the timer's callback can't run
  // until this function has returned.
  recallAccount();
  publish('__velmoranCloud', {
    GD,
    gdAuth: drive.fn('gdAuth'),
    gdSync: drive.fn('gdSync'),
    gdList: drive.fn('gdList'),
    gdOpen: drive.fn('gdOpen'),
    vCloud,
  });
}

function installReviews(): void {
  const vShareReview = review.fn('vShareReview');
  const vReviews = review.fn('vReviews');
  const group = 'post';
  exportMenu.add(
    {
      id: 'review',
      order: 300,
      group,
      icon: 'link',
      label: 'Share for review…',
      shown: hasGoogle,
      run: () => void vShareReview(),
    },
    {
      id: 'comments',
      order: 330,
      group,
      icon: 'text',
      label: 'Review comments…',
      shown: hasGoogle,
      run: () => void vReviews(),
    },
  );
  videoTools.add({
    id: 'vShareB',
    place: 'apart',
    icon: 'link',
    label: 'Share',
    title: 'Share for review',
    press: () => void vShareReview(),
    needs: {
      // A getter, so that the answer is worked out at each reading, like `shown` above.
      get provided() {
        return hasGoogle();
      },
    },
    on: 'content',
    dock: [1510, 'Share'],
  });
  publish('__velmoranCloud', { vShareReview, vReviews, myReviews });
}

/** Before a platform has approved the site, those who know the address try it: "?beta=yt", "?beta=tt". */
function isTried(platform: 'yt' | 'tt'): boolean {
  // The address is needed only once: "?beta=yt" stores 1 under "velmoran.beta.yt", and later
  // visits without it still read 1. `getAll` lets one address name both platforms, as in
  // "?beta=yt&beta=tt".
  const key = `velmoran.beta.${platform}` as const;
  if (new URLSearchParams(location.search).getAll('beta').includes(platform)) writeSetting(key, 1);
  return readSetting(key, v.number(), 0) === 1;
}

function installPosting(): void {
  const vPostYouTube = youtube.fn('vPostYouTube');
  const vPostTikTok = tiktok.fn('vPostTikTok');
  // Asked here and not within `shown`, so the address is remembered even when nobody opens the
  // menu during this visit.
  const [triesYouTube, triesTikTok] = [isTried('yt'), isTried('tt')];
  const group = 'post';
  exportMenu.add(
    {
      id: 'youtube',
      order: 310,
      group,
      icon: 'film',
      label: 'Post to YouTube…',
      // A beta visitor still needs the Google sign-in; `triesYouTube` replaces only the platform's
      // readiness.
      shown: () => hasGoogle() && (CLOUD_KEYS.ytReady || triesYouTube),
      run: () => void vPostYouTube(),
    },
    {
      id: 'tiktok',
      order: 320,
      group,
      icon: 'phone',
      label: 'Post to TikTok…',
      shown: () => CLOUD_KEYS.ttKey !== '' && (CLOUD_KEYS.ttReady || triesTikTok),
      run: () => void vPostTikTok(),
    },
  );
  publish('__velmoranPost', {
    ytAuth: youtube.fn('ytAuth'),
    ytUpload: youtube.fn('ytUpload'),
    vPostYouTube,
    vPostTikTok,
    ttApi: tiktok.fn('ttApi'),
    TT,
  });
}

/**
 * The export entries come from three functions, and their `order` numbers interleave: 100 for the
 * check, 300 for sharing, 310 and 320 for posting, 330 for the comments. A new entry has to pick
 * its number with the others in view.
 */
export function installPublish(): void {
  const vCheck = check.fn('vCheck');
  exportMenu.add({
    id: 'check',
    order: 100,
    group: 'check',
    icon: 'check2',
    label: 'Check before posting…',
    run: () => void vCheck(),
  });
  videoTools.add(
    {
      id: 'vCheckB',
      place: 'check',
      icon: 'check2',
      label: 'Check',
      title: 'Check before posting',
      press: () => void vCheck(),
      on: 'content',
      dock: [1500, 'Check'],
    },
    {
      id: 'vSafeB',
      place: 'picture',
      order: 800,
      icon: 'frame',
      title: 'Safe zones: what apps cover with their buttons',
      name: () => 'Safe zones',
      press: check.fn('safeZoneMenu'),
      // Read from the shared project state, so the button holds no state of its own.
      pressed: () => Boolean(VX.safe),
    },
  );
  publish('__velmoranPlus', { vCheck, vSafeDraw: check.fn('vSafeDraw') });
  installDrive();
  installReviews();
  installPosting();
}
