/**
 * Settles when nothing on the page moves any more. A dialog that still grows may leave the pointer between the press of
 * the button and its release, which on a busy machine are far apart, and the click is lost. It runs in the page and uses
 * nothing from outside itself.
 */
export async function comeToRest(): Promise<void> {
  // The component library marks what will move with the next picture.
  const marks = ['appear', 'enter', 'leave'].flatMap((way) => [`${way}-prepare`, `${way}-start`]);
  const marked = marks.map((mark) => `[class*="-${mark}"]`).join();
  const isMoving = () =>
    document.querySelector(marked) !== null ||
    document.getAnimations().some(({ playState, timeline, effect }) => {
      return playState === 'running' && timeline === document.timeline && effect?.getTiming().iterations === 1;
    });
  while (isMoving()) await new Promise(requestAnimationFrame);
}
