/*
 * Checks the data rules behind the skill pages without rendering anything. Metadata and
 * requirements are sent through a pair of functions and back, to show that a value nobody edited
 * keeps its stored form. The other tests cover the template cache, the text of a prompt and the
 * state of a skill's switch.
 */
import { expect, test } from 'vitest';
import { metadataToPairs, pairsToMetadata } from './metadata';
import { normalizeRequirements, storedRequirements } from './requirements';
import { activationOf } from './skillRights';
import { promptText, TemplateCache } from './usage/templates';

test('metadata that nobody touched goes back as it was stored', () => {
  const stored = {
    owner_no: '0012',
    version: '1.0',
    flag: 'true',
    list: [1, 2],
    none: null,
    category: 'x',
    scope: 's',
  };
  const { category: _category, scope: _scope, ...free } = stored;
  expect(pairsToMetadata(metadataToPairs(stored))).toEqual(free);
  // Replacing one pair must not touch the others: the edited '2.0' is read as the number 2, while
  // owner_no stays the text '0012'.
  const changed = metadataToPairs(stored).map((pair) => (pair.key === 'version' ? { ...pair, value: '2.0' } : pair));
  expect(pairsToMetadata(changed)).toEqual({ ...free, version: 2 });
});

// Typed text is converted, unlike untouched values. A number may have 15 characters: 16 digits
// stay text, and so do 15 digits with a minus sign in front.
test.each([
  [' 42 ', 42],
  ['0012', 12],
  ['-1.50', -1.5],
  ['123456789012345', 123456789012345],
  ['1234567890123456', '1234567890123456'],
  ['-123456789012345', '-123456789012345'],
  ['True', 'True'],
  ['false', false],
  ['{bad}', '{bad}'],
  ['[1,2]', [1, 2]],
  [' 词 ', ' 词 '],
  ['  ', ''],
])('a typed value %j is stored as %j', (value, stored) => {
  expect(pairsToMetadata([{ key: ' k ', value }])).toEqual({ k: stored });
});

test('blank and reserved keys are no metadata', () => {
  expect(
    pairsToMetadata([
      { key: ' ', value: '1' },
      { key: 'category', value: 'x' },
    ]),
  ).toBeUndefined();
  expect(metadataToPairs(undefined)).toEqual([]);
});

test('requirements keep their types until somebody changes the row', () => {
  const stored = [{ connector_type: ['mcp_server', 'wecom'], instance_ref: 'logistics' }, { connector_type: 'wecom' }];
  const rows = normalizeRequirements(stored);
  expect(rows.map(({ connector_type }) => connector_type)).toEqual(['mcp_server', 'wecom']);
  expect(storedRequirements(rows)).toEqual(stored);
  // The first row lost its instance_ref, so it no longer matches its stored form and keeps only
  // its first type, ['mcp_server']. The empty third row gives nothing.
  expect(storedRequirements([{ ...rows[0], instance_ref: '' }, { ...rows[1], connector_type: 'x' }, {}])).toEqual([
    { connector_type: ['mcp_server'] },
    { connector_type: ['x'] },
  ]);
  expect(storedRequirements([{ ...rows[0], connector_type: 'wecom' }])).toEqual([{ connector_type: ['wecom'] }]);
});

test('a template is read once, and again after a failure', async () => {
  const reads: string[] = [];
  const cache = new TemplateCache(async (_skill, path) => {
    reads.push(path);
    // The third read is the first one of 'b' for skill 1: before it come one shared read of 'a'
    // for skill 1 and one for skill 2.
    if (reads.length === 3) throw new Error('gone');
    return { content: path };
  });
  expect(await Promise.all([cache.load(1, 'a'), cache.load(1, 'a')])).toEqual([{ content: 'a' }, { content: 'a' }]);
  await cache.load(2, 'a');
  // The cache attaches its own catch before the caller gets the promise, so the key is already
  // deleted when the rejection arrives here and the next load reads again.
  await expect(cache.load(1, 'b')).rejects.toThrow();
  await cache.load(1, 'b');
  expect(reads).toEqual(['a', 'a', 'b', 'b']);
});

test('a prompt keeps its slots', () => {
  // A slot is written by its value; the empty child text inside it is ignored.
  const slot = { type: 'token', value: '大区', children: [{ text: '' }] };
  const nodes = [{ type: 'paragraph', children: [{ text: '分析' }, slot, { text: '的销售额\n并说明原因' }] }];
  expect(promptText(nodes)).toBe('分析{{大区}}的销售额\n并说明原因');
});

// In the first row the organisation's ban is reported in isDisabled and leaves the user's own
// switch on. Only org_active === false disables, so a missing flag does not.
test.each([
  [{ user_active: true, org_active: false }, true, true],
  [{ org_active: false }, false, true],
  [{ user_active: false, org_active: true }, false, false],
  [{ is_active: true }, true, false],
  [{}, false, false],
])('the switch for %j', (flags, isActive, isDisabled) => {
  expect(activationOf({ id: 1, name: 's', ...flags })).toEqual({ isActive, isDisabled });
});
