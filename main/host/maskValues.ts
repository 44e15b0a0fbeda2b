/**
 * Stars out the values of query and fragment parameters, also inside longer texts: addresses may carry tokens, and the
 * log is no place for them.
 */
export function maskValues(text: string): string {
  return text.replace(/([?&#][^?&#=\s"'<>]+=)[^&#\s"'<>)]+/g, '$1***');
}
