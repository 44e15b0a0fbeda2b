import type { Session } from './cdp';

/** Runs a script in a page and gives its value, or that of the promise it ends with. */
export async function runScript(page: Session, expression: string): Promise<unknown> {
  const { result, exceptionDetails } = await page.send('Runtime.evaluate', {
    expression,
    awaitPromise: true,
    returnByValue: true,
    // It counts as the user's: only a page that was used may object to being closed.
    userGesture: true,
  });
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
  return result.value;
}
