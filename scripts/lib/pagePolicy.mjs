import { createHash } from 'node:crypto';

/** Its name is also in `bridge/pagePolicy.ts`, for the servers that send it. */
export const POLICY_FILE = 'policy.txt';

/**
 * What the browser lets the client's pages do: run our own scripts, and none that came with somebody's text. Documents of
 * authors run theirs in frames that the policy doesn't reach (`bridge/pagePolicy.ts`).
 * @param {string[]} pages the HTML of each page, whose small inline scripts are named by their content
 */
export function pagePolicy(pages) {
  const scripts = pages.flatMap((html) =>
    [...html.matchAll(/<script>([\s\S]*?)<\/script>/g)].map(([, text = '']) => text),
  );
  const hashes = scripts.map((text) => `'sha256-${createHash('sha256').update(text).digest('base64')}'`);
  return [
    // The library of charts makes functions of its own for those with depth.
    ["script-src 'self' 'unsafe-eval'", ...new Set(hashes)].join(' '),
    "object-src 'none'",
    "base-uri 'self'",
    // No document of another name may show the client's pages inside it and lead the user's clicks.
    "frame-ancestors 'self'",
  ].join('; ');
}
