/** Tells texts apart, in few letters. */
export function hashOf(text: string): string {
  let [high, low] = [0xdeadbeef, 0x41c6ce57];
  for (let place = 0; place < text.length; place++) {
    const code = text.charCodeAt(place);
    high = Math.imul(high ^ code, 2654435761);
    low = Math.imul(low ^ code, 1597334677);
  }
  // The unsigned shift turns negative results of Math.imul positive, so no minus sign gets into
  // the base 36 digits.
  return (high >>> 0).toString(36) + (low >>> 0).toString(36);
}
