/** What a data address holds; nothing for any other address. */
export function dataUrlToBytes(address: string): Uint8Array<ArrayBuffer> | undefined {
  const comma = address.indexOf(',');
  if (!/^data:/i.test(address) || comma < 0) return undefined;
  const payload = address.slice(comma + 1);
  try {
    if (!/;\s*base64$/i.test(address.slice(0, comma))) return new TextEncoder().encode(decodeURIComponent(payload));
    return Uint8Array.from(atob(payload), (character) => character.charCodeAt(0));
  } catch {
    return undefined;
  }
}
