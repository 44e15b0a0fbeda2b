/*
 * Checks the four readers of a run's state together, row by row: its two Chinese texts first, then
 * its two flags.
 */
import { beforeAll, expect, test } from 'vitest';
import { i18n, translationsReady } from '../../shell/core/translations';
import { getLogText, getStateTextDetail, stateIsFailed, stateIsLoading } from './taskStatus';

// The language is switched after the translations are there, since the expected texts are the
// Chinese ones.
beforeAll(async () => {
  await translationsReady;
  await i18n.changeLanguage('zh');
});

// 'toString' is a name that plain objects inherit, so it must be treated like an unknown state.
test.each([
  ['queued', '队列中', '队列中', false, false],
  ['success', '成功', '执行成功', false, false],
  ['failed', '失败', '执行失败', false, true],
  ['terminated', '失败', '执行失败', false, true],
  ['interrupted', '中断', '中断', false, false],
  ['running', '执行中', '执行中', true, false],
  ['toString', '执行中', '执行中', true, false],
  [undefined, '执行中', '执行中', true, false],
])('a run that is "%s"', (state, text, detail, isLoading, isFailed) => {
  expect([getLogText(state), getStateTextDetail(state)]).toEqual([text, detail]);
  expect([stateIsLoading(state), stateIsFailed(state)]).toEqual([isLoading, isFailed]);
});
