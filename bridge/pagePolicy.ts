/**
 * Beside the built pages: the header "content-security-policy" with which every server sends them. `scripts/lib/pagePolicy.mjs`
 * writes it and tells what it allows.
 */
export const POLICY_FILE = 'policy.txt';

/** Of the files among them. Browsers run no module that comes as anything else than a script. */
export const CONTENT_TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.txt': 'text/plain; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
  '.ttf': 'font/ttf',
  '.wasm': 'application/wasm',
};

/**
 * The empty page in which a frame shows a document of an author. The policy of the client's pages would also hold in a
 * frame that gets its document from them, and let none of the author's scripts run. So whoever serves these pages serves
 * this one too, with a policy of its own: no origin, and no other page around it than ours.
 */
export const AUTHOR_PAGE = {
  path: '/author-frame',
  type: 'text/html; charset=utf-8',
  policy: "sandbox allow-scripts; frame-ancestors 'self'",
  // It tells the page around it under which address it waits. Opening the document anew takes away the listener.
  content: `<!doctype html><script>
addEventListener('message', ({ source, data }) => {
  if (source !== parent || typeof data?.authorDocument !== 'string') return;
  document.open();
  document.write(data.authorDocument);
  document.close();
});
addEventListener('load', () => parent.postMessage({ emptyPage: location.search }, '*'));
</script>`,
};
