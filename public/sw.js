/*
 * The site's background script. It does one thing: files that another app shares to Velmoran are kept in a cache
 * until the editor, opened right after, has taken them. Everything else goes to the network untouched.
 */
const SHARED = 'velmoran-share';

self.addEventListener('install', () => self.skipWaiting());
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));

self.addEventListener('fetch', (event) => {
  const { method, url } = event.request;
  if (method === 'POST' && new URL(url).pathname === '/share-target') event.respondWith(receive(event.request));
});

async function receive(request) {
  try {
    const form = await request.formData();
    const store = await caches.open(SHARED);
    const files = form.getAll('media').filter((entry) => entry instanceof File);
    for (const [i, file] of files.entries()) {
      // An address of its own for each file, so that one share doesn't take another's place.
      await store.put(
        `/share-target/${Date.now()}-${i}`,
        new Response(file, {
          headers: {
            'Content-Type': file.type || 'application/octet-stream',
            'X-Name': encodeURIComponent(file.name),
          },
        }),
      );
    }
  } catch {
    // The editor finds nothing and asks the user to share again.
  }
  return Response.redirect('/?shared=1', 303);
}
