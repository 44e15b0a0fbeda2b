import { chartshow } from '../../core/base/chartshow';
import { escapeHtml } from '../../core/base/html';
import type { TextKey } from '../../core/definition/Block';

/** The rooms of a small office, each with its outline. */
export const ROOMS: readonly (readonly [TextKey, string])[] = [
  ['qiantai', 'M0 0h140v90h-140z'],
  ['huiyishi', 'M146 0h174v90h-174z'],
  ['jifang', 'M326 0h94v90h-94z'],
  ['bangongqu', 'M0 96h280v164h-280z'],
  ['chashuijian', 'M286 96h134v70h-134z'],
  ['cangku', 'M286 172h134v88h-134z'],
];

/** What a map shows before its author gives it an outline. */
export function defaultPlan(): string {
  const rooms = ROOMS.map(([key, path]) => `<path name="${escapeHtml(chartshow.t(key))}" d="${path}"/>`);
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 420 260">${rooms.join('')}</svg>`;
}
