interface Point {
  x: number;
  y: number;
}

/** A way after a turn, clockwise in degrees. */
export function turned({ x, y }: Point, degrees: number): Point {
  if (degrees === 0) return { x, y };
  const angle = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return { x: x * cos - y * sin, y: x * sin + y * cos };
}

/** Whole degrees from -179 to 180. */
export function wholeAngle(degrees: number): number {
  const rest = Math.round(degrees) % 360;
  if (rest > 180) return rest - 360;
  return rest <= -180 ? rest + 360 : rest || 0;
}

/** How far an element is turned with all that is around it on the page, in degrees. */
export function angleWithin(element: HTMLElement | null, page: HTMLElement): number {
  let angle = 0;
  for (let own = element; own && own !== page; own = own.parentElement) {
    angle += Number(/rotate\((-?[\d.]+)deg\)/.exec(own.style.transform)?.[1] ?? 0);
  }
  return angle;
}
