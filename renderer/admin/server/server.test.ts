/*
 * Checks the helpers of the server console without rendering anything: closing tabs, log levels,
 * durations, operation texts, administrators, agent settings and restores. Most cases are tables
 * of input and expected result, and the restore tests replace the server by small functions that
 * play back prepared answers.
 */
import { expect, test, vi } from 'vitest';
import type { AgentConfig } from '../../services/serverConsole';
import { isResponseFormat, toConfig, toValues } from './agents/agentForm';
import { startRestore, watchRestore } from './backups/restore';
import { removeTag } from './frame/consoleTabs';
import { formatDuration, getLogLevel } from './log/lines';
import { actionText, operationTime, typeText } from './operations/operation';
import { adminIds, adminText, quotaOf } from './organisations/organisationTree';

const tabs = ['/admin', '/admin/a', '/admin/b'].map((path) => ({ id: path, path }));

// Closing the shown tab leads to its left neighbour, or to the right one for the first tab.
// Closing a tab that is not shown, or not known, leads nowhere.
test.each([
  ['/admin/a', '/admin/a', '/admin'],
  ['/admin', '/admin', '/admin/a'],
  ['/admin/b', '/admin/b', '/admin/a'],
  ['/admin/a', '/admin/b', undefined],
  ['/nowhere', '/nowhere', undefined],
])('the tab %s is closed while %s shows', (id, shown, next) => expect(removeTag(tabs, id, shown).next).toBe(next));

test('the last tab leads to the overview', () => {
  expect(removeTag(tabs.slice(1, 2), '/admin/a', '/admin/a')).toEqual({ tabs: [], next: '/admin' });
});

// Case does not matter, but the word must end: "errors: 0" has an s where a colon or blank is
// needed. The line with both tags is an error because that level is tried first.
test.each([
  ['2026-01-01 [ERROR] lost', 'error'],
  ['error lost', 'error'],
  ['fatal: lost', 'error'],
  ['errors: 0', 'default'],
  ['[Warn] late [ERROR]', 'error'],
  ['[Warn] late', 'warning'],
  ['debug\tx', 'debug'],
  ['information', 'default'],
  ['INFO: x', 'info'],
  [undefined, 'default'],
])('the line %j is %s', (line, level) => expect(getLogLevel(line)).toBe(level));

// Rounding comes before splitting, so 59.6 becomes 60 and reads "1m 0s", not "60s". The sign is
// tested on the raw number, as -0.2 would round to zero and pass.
test.each([
  [0, '0s'],
  [59.6, '1m 0s'],
  [3599, '59m 59s'],
  [3600, '1h 0m'],
  ['307', '5m 7s'],
  [-0.2, '-'],
  ['soon', '-'],
  [null, '-'],
  ['', '-'],
])('%j seconds are %s', (seconds, text) => expect(formatDuration(seconds)).toBe(text));

test('operations by code, also by one that nobody knows', () => {
  const t = (key: string) => key.replace('dashboard.', '');
  expect([3, '3', 5, null].map((action) => actionText(t, action))).toEqual([
    ...['actionDelete', 'actionDelete', 'actionUnknown', 'actionUnknown'],
  ]);
  expect([7, '1', 9, '', undefined].map((type) => typeText(t, type))).toEqual([
    ...['typePrompt', 'typeFlow', '9', 'typeSystem', 'typeSystem'],
  ]);
  // A date and time without a zone is read as local time, so this holds in whatever zone the tests
  // run.
  expect(['', 'yesterday', '2026-03-07T09:05:30'].map(operationTime)).toEqual(['-', 'yesterday', '03-07 09:05']);
});

test('an organisation keeps those administrators that can be named', () => {
  expect(adminIds({ admins: [{ id: 3 }, {}, { id: '' }] })).toEqual([3]);
  expect([adminText({ admins: [], orgAdmin: '张三' }), adminText({}), quotaOf('x')]).toEqual(['张三', '-', 0]);
});

/**
 * Typed as a bare object, so that spreading it puts null lists into the agent without the compiler
 * checking them against AgentConfig.
 */
const stored = { scope: 'org', tools: null, actions: null } as object;
const agent: AgentConfig = { id: 'a', name: '问答', role: '客服', goal: '回答', is_active: false, ...stored };

test.each([
  ['  ', null],
  [' {"a": 1} ', { a: 1 }],
])('the response format %j is saved', (response_format, saved) => {
  const values = { ...toValues({ ...agent, knowledge_bases: [{ id: 'kb' }] }), response_format };
  expect(toConfig(values, agent)).toMatchObject({
    ...{ response_format: saved, knowledge_bases: ['kb'], is_active: false, tools: [], actions: [], scope: 'org' },
  });
  // The same values as above, yet in this mode the response format is dropped.
  expect(toConfig(values, { ...agent, agent_mode: 'agentic' }).response_format).toBeNull();
});

// The first is not valid JSON; the others parse, but to a number, an array and null instead of an
// object.
test.each(['{a: 1}', '3', '[]', 'null'])('%s is no response format', (text) => {
  expect(isResponseFormat(text)).toBe(false);
});

test.each([
  [[null, 'refused', { state: 'running' }, { state: 'success' }], { state: 'success' }],
  [[{ state: 'failed', message: '校验失败' }], { state: 'failed', message: '校验失败' }],
  [[], { state: 'unknown' }],
])('a restore whose status is %j', async (answers, outcome) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // A copy, since shift would otherwise empty the row of the test table. Once it is used up, read
  // keeps answering null, which is how the last case runs into the 20 ms limit and ends as
  // unknown.
  const left = [...answers];
  const read = async () => {
    const answer = left.shift() ?? null;
    if (answer === 'refused') throw new Error('503');
    return answer as object | null;
  };
  expect(await watchRestore({ read, pauseMs: 1, longestMs: 20 })).toEqual(outcome);
});

// A failed request counts as begun only when it was a 504 and the status can be read as running.
// After a 409 the running restore is another one.
test.each([
  ['a gateway without an answer', { response: { status: 504 } }, 'running', true],
  ['a server that is lost', { response: { status: 504 } }, undefined, false],
  ['a refusal, as another one is restored', { response: { status: 409 } }, 'running', false],
])('after %s', async (_name, failure, state, hasBegun) => {
  const read = async () => (state ? { state } : Promise.reject(new Error('503')));
  expect(await startRestore(() => Promise.reject(failure), read)).toBe(hasBegun);
});
