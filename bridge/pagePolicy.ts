/**
 * Beside the built pages: the header "content-security-policy" with which every server sends them. `scripts/lib/pagePolicy.mjs`
 * writes it and tells what it allows.
 */
export const POLICY_FILE = 'policy.txt';

/** What the empty page tells the page around it: it waits for its document. */
export const AUTHOR_PAGE_READY = 'author-page-ready';

/**
 * The empty page in which a frame shows a document of an author. The policy of the client's pages would also hold in a
 * frame that gets its document from them, and let none of the author's scripts run. So whoever serves these pages serves
 * this one too, with a policy of its own: no origin, and no other page around it than ours.
 */
export const AUTHOR_PAGE = {
  path: '/author-frame',
  type: 'text/html; charset=utf-8',
  policy: "sandbox allow-scripts; frame-ancestors 'self'",
  // Opening the document anew takes away the listener: it hears one message.
  content: `<!doctype html><script>
addEventListener('message', ({ source, data }) => {
  if (source !== parent || typeof data?.authorDocument !== 'string') return;
  document.open();
  document.write(data.authorDocument);
  document.close();
});
addEventListener('load', () => parent.postMessage('${AUTHOR_PAGE_READY}', '*'));
</script>`,
};
