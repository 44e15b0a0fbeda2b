/*
 * Compares the tools that the client builds with the Chinese texts of the chat, so that a new tool
 * or argument without a text fails here.
 */
import { expect, test } from 'vitest';
import type { LocalExecutionContext } from '../main/agent/contracts';
import { needsUserConsent } from '../main/agent/policy/access';
import { buildToolMap, ServerBridge } from '../main/agent/tools';
import texts from '../renderer/locales/zh/components/agentChat.json';

test('users read a name for each tool of their device, and for each argument of those that ask them', () => {
  const context = { mode: 'conversation' } as LocalExecutionContext;
  const server = new ServerBridge('http://localhost:1/', '', { deviceName: '', fetch, log: console });
  const tools = [...buildToolMap(context, server, []).values()];
  // Consent is asked for with no arguments given, so tools are picked by what holds for their name
  // alone.
  const asking = tools.filter(({ name }) => needsUserConsent(name, {}));
  const shown = asking.flatMap(({ parameters }) => Object.keys(parameters.properties));
  // Comparing with an empty list makes a failure print the names that lack a text.
  expect(tools.map(({ name }) => name).filter((name) => !Object.hasOwn(texts.toolNames, name))).toEqual([]);
  expect(shown.filter((name) => !Object.hasOwn(texts.arguments, name))).toEqual([]);
});
