/*
 * Checks which skill an opened conversation proposes and how the quick prompts are drawn, with
 * small hand-made skills and templates.
 */
import { expect, test } from 'vitest';
import { pickRandomPrompts, usualSkill } from './suggestions';

const skills = ['sales', 'stock'].map((name, id) => ({ id, name }));
/**
 * Without an argument `skill_ids` is undefined, which counts as saying nothing; an empty array
 * counts as a choice of none.
 */
const said = (skill_ids?: unknown) => ({ role: 'user', metadata: { skill_ids } });

test.each([
  ['the skill of its scope', 'stock', [said()], 'stock'],
  ['none, as the user chose', 'stock', [said([1]), said([]), { role: 'assistant' }], undefined],
  ['none where no skill has that name', 'report', [said()], undefined],
  ['none without a scope', undefined, [said()], undefined],
])('an opened conversation proposes %s', (_case, scope, messages, name) => {
  expect(usualSkill({ id: 1, scope, messages }, skills)?.name).toBe(name);
});

test('the prompts differ from one another, and those that are off stay away', () => {
  const templates = Array.from({ length: 5 }, (_, id) => ({ id, title: `${id}`, is_active: id !== 2 }));
  const picked = pickRandomPrompts(templates);
  // The Set compares objects by identity, so a template drawn twice would make it smaller than
  // three.
  expect(new Set(picked).size).toBe(3);
  expect(picked.some(({ id }) => id === 2)).toBe(false);
  // Four templates are active and four are asked for, so nothing is drawn by chance and the order
  // can be compared.
  expect(pickRandomPrompts(templates, 4).map(({ id }) => id)).toEqual([0, 1, 3, 4]);
});
