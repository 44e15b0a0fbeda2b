/*
 * Checks how the line settings of a flow end up in its series: step counts become parts of one,
 * with 80 of 50 capped at 1, and the type decides between `color` and `bind`.
 */
import { expect, test } from 'vitest';
import { lightTokens } from '../../core/theme/tokens';
import { applySankeyExtensions } from './option';

test.each([
  [
    { opacity: 5, curveness: 25 },
    { opacity: 0.5, curveness: 0.5 },
  ],
  [
    { opacity: 0.3, curveness: 80 },
    { opacity: 0.3, curveness: 1 },
  ],
  [{ type: 'fixed', color: '#ff0000', bind: 'source' }, { color: '#ff0000' }],
  [{ type: 'auto', color: '#ff0000', bind: 'source' }, { color: 'source' }],
])('the settings %j of a flow', (line, lineStyle) => {
  const series = {};
  applySankeyExtensions(series, { extensions: { line } }, lightTokens);
  expect(series).toMatchObject({ lineStyle });
});
