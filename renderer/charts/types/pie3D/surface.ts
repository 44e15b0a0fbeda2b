/** One piece of a ring as a surface of two angles: u runs around the ring, v around its section. */
export interface ParametricSurface {
  u: { min: number; max: number; step: number };
  v: { min: number; max: number; step: number };
  x(u: number, v: number): number;
  y(u: number, v: number): number;
  z(u: number, v: number): number;
}

const SHIFT = 0.1;

/**
 * The piece between two parts of the circle, with two flat walls at its ends. A selected one stands a little outside.
 * The section reaches `k` to both sides of the ring's middle line.
 */
export function getParametricEquation(
  startRatio: number,
  endRatio: number,
  isSelected: boolean,
  k = 1 / 3,
  height = 10,
  size = 1,
): ParametricSurface {
  const [start, end, middle] = [startRatio * 2, endRatio * 2, startRatio + endRatio].map((part) => part * Math.PI) as [
    number,
    number,
    number,
  ];
  // A whole ring has no side to move to.
  const shift = isSelected && !(startRatio === 0 && endRatio === 1) ? SHIFT : 0;
  const angleAt = (u: number) => Math.min(Math.max(u, start), end);
  const radiusAt = (v: number) => (1 + Math.cos(v) * k) * size;
  return {
    u: { min: -Math.PI, max: Math.PI * 3, step: Math.PI / 32 },
    v: { min: 0, max: Math.PI * 2, step: Math.PI / 20 },
    x: (u, v) => shift * Math.cos(middle) + Math.cos(angleAt(u)) * radiusAt(v),
    y: (u, v) => shift * Math.sin(middle) + Math.sin(angleAt(u)) * radiusAt(v),
    z(u, v) {
      if (u < -Math.PI / 2) return Math.sin(u);
      if (u > Math.PI * 2.5) return Math.sin(u) * height * 0.1;
      return Math.sin(v) > 0 ? height * 0.1 : -1;
    },
  };
}
