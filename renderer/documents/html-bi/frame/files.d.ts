/** The addresses of a script for frames and of its style sheet: `scripts/lib/frameFiles.mjs` builds them. */
declare module '*?frame' {
  const files: readonly string[];
  export default files;
}
