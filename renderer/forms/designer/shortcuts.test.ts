/*
 * Runs the keys against a real designer store, without a page: `shortcutOf` gets a made-up key
 * event and the current state, and the function that it returns is called. The small form has a
 * group in the middle, so that moves between siblings and into a child can both be tried.
 */
import { expect, test } from 'vitest';
import type { FormSchema } from '../../contracts/form';
import { childEntries } from './lookups';
import { shortcutOf } from './shortcuts';
import { createDesignerStore } from './store';

const schema: FormSchema = {
  type: 'object',
  properties: {
    a: { type: 'string', widget: 'input' },
    group: { type: 'object', widget: 'collapse', properties: { b: { type: 'string', widget: 'input' } } },
    c: { type: 'string', widget: 'input' },
  },
};

function begin(selected: string[] | null) {
  const store = createDesignerStore({ schema });
  store.getState().setSelectedPath(selected);
  // Tells whether the key was taken at all, even if its function does nothing, as an arrow at the
  // end of a row does.
  const press = (text: string) => {
    const parts = text.split('+');
    const event = { key: parts.at(-1)!, metaKey: false, shiftKey: parts.includes('Shift') };
    const keys = { ...event, ctrlKey: parts.includes('Ctrl'), altKey: parts.includes('Alt') };
    const run = shortcutOf(keys, store.getState());
    run?.();
    return run !== undefined;
  };
  return { store, press };
}

test.each([
  [['a'], 'ArrowDown', ['group']],
  [['a'], 'ArrowUp', ['a']],
  [['c'], 'ArrowRight', ['c']],
  [['group'], 'Enter', ['group', 'b']],
  [['group', 'b'], 'Escape', ['group']],
  [['group'], 'Escape', null],
  [null, 'Enter', ['a']],
  [null, 'ArrowDown', null],
  [['a'], 'Enter', ['a']],
])('from %j, %s leads to %j', (from, key, to) => {
  const { store, press } = begin(from);
  press(key);
  expect(store.getState().selectedPath).toEqual(to);
});

// Move, paste and delete make three steps; copying and selecting make none. Three undos therefore
// lead back to the very same schema object, and one redo brings back the move alone.
test('fields are moved, copied, pasted and deleted with the keys, each as one step', () => {
  const { store, press } = begin(['a']);
  const keys = () => childEntries(store.getState().schema).map(([key]) => key);
  press('Ctrl+ArrowDown');
  expect(keys()).toEqual(['group', 'a', 'c']);
  expect(store.getState().selectedPath).toEqual(['a']);
  press('Ctrl+c');
  press('Escape');
  press('Ctrl+v');
  expect(keys()).toHaveLength(4);
  press('Delete');
  expect(keys()).toEqual(['group', 'a', 'c']);
  for (let step = 0; step < 3; step++) store.getState().undo();
  expect(store.getState().schema).toBe(schema);
  store.getState().redo();
  expect(keys()).toEqual(['group', 'a', 'c']);
  press('Alt+p');
  // In the preview the designer leaves Delete alone, so `press` gives false.
  expect([store.getState().isPreview, press('Delete')]).toEqual([true, false]);
});
