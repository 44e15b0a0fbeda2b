import type { Point } from './Stage';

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
