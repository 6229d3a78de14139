/** Tells the time to whoever plays: the page's own timers come once a second while its tab is hidden. */

const EVERY_MS = 25;

setInterval(() => postMessage(null), EVERY_MS);
