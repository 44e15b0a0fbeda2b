/** From here on the browser hands a text over faster when it has taken the answer in as a whole. */
const LARGE_BYTES = 200_000;

/** The text of an answer. */
export async function responseText(response: Response): Promise<string> {
  const isLarge = Number(response.headers.get('content-length')) > LARGE_BYTES;
  return isLarge ? (await response.blob()).text() : response.text();
}
