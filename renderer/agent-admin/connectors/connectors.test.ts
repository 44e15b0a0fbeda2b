/*
 * Checks from which place readEntryTools takes its tools, with fake calls in place of the service:
 * the instance, the type, or the failure of the instance.
 */
import { expect, test } from 'vitest';
import { readEntryTools } from './catalogue';

const tools = (name: string, dynamic = false) => ({ tools: [{ name }], dynamic });
const entry = {
  catalog_key: 'k',
  connector_type: 'type',
  resource_kind: 'r',
  resource: { id: 1, name: 'n' },
  connector_id: 5,
  ai_enabled: true,
};

test.each([
  ['its own, where it can be asked', entry, tools('own'), tools('type'), 'own'],
  ['those of its type, where its own can’t be read', entry, undefined, tools('type'), 'type'],
  ['the failure, where each instance has its own', entry, undefined, tools('type', true), 'own failed'],
  ['those of its type, while it is off', { ...entry, ai_enabled: false }, tools('own'), tools('type'), 'type'],
])('an entry shows %s', async (_what, one, own, ofType, expected) => {
  const shown = readEntryTools(one, {
    // A row without tools of its own stands for an instance that can't be read.
    listConnectorTools: () => (own ? Promise.resolve(own) : Promise.reject(new Error('own failed'))),
    describeConnectorTypeTools: () => Promise.resolve(ofType),
  });
  // Brings a tool's name and a failure's message down to one string, so that one comparison serves
  // both outcomes.
  expect(
    await shown.then(
      ({ tools: [first] }) => first?.name,
      (failure: Error) => failure.message,
    ),
  ).toBe(expected);
});
