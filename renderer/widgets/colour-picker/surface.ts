/** A light and a grey square by turns, the ground on which a colour shows its transparency. */
const CHECKERBOARD = 'conic-gradient(#fff 25%, #d9d9d9 0 50%, #fff 0 75%, #d9d9d9 0)';

/** Paints an element with a colour, over a checkerboard as far as the colour is transparent. */
export function applyColorSurface(
  element: HTMLElement | null | undefined,
  colour: string,
  alpha: number,
  cleared: boolean,
  checkerSize = '50%',
): void {
  if (!element) return;
  const checkers = `${checkerSize} ${checkerSize}`;
  let look = { color: colour, image: 'none', size: 'auto', repeat: 'no-repeat' };
  if (cleared) {
    look = { color: 'transparent', image: CHECKERBOARD, size: checkers, repeat: 'repeat' };
  } else if (alpha < 1) {
    look = {
      color: 'transparent',
      image: `linear-gradient(${colour}, ${colour}), ${CHECKERBOARD}`,
      size: `100% 100%, ${checkers}`,
      repeat: 'no-repeat, repeat',
    };
  }
  element.style.backgroundColor = look.color;
  element.style.backgroundImage = look.image;
  element.style.backgroundSize = look.size;
  element.style.backgroundRepeat = look.repeat;
}
