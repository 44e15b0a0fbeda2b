/*
 * Asks the browser, through a page's session, for the screens and their usable areas.
 */
import type { Session } from './cdp';
import type { Display } from './types';

/** All displays, the main one first. */
export async function readDisplays(page: Session): Promise<Display[]> {
  const { screenInfos } = await page.send('Emulation.getScreenInfos');
  // A primary screen gives 1 against 0 and moves ahead; the others keep their order.
  return screenInfos
    .toSorted((one, other) => Number(other.isPrimary) - Number(one.isPrimary))
    .map((screen) => ({
      bounds: { x: screen.left, y: screen.top, width: screen.width, height: screen.height },
      workArea: { x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight },
    }));
}
