/*
 * Drives a small editor through five clicks on one button, with the value "a" each time, and reads
 * the outcome from two lists. `stored` stands for the server's records, `given` for what the
 * editor was told. The clicks build on each other, so their order matters.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { createOnce } from '../../core/createOnce';
import { show } from '../testUi';

const button = (name: string | RegExp) => page.getByRole('button', { name });

test('a record whose answer was lost is made a second time only if its author wants that', async () => {
  const stored: string[] = [];
  const given: unknown[] = [];
  function Editor({ text }: { text: string }) {
    const create = (made: string) =>
      createOnce('letter', made, {
        async send(value) {
          stored.push(value);
          // The value is already stored when this throws: odd sends, the first and third, arrive
          // but look failed, and even ones answer.
          if (stored.length % 2) throw new TypeError('Failed to fetch'); // the answer
          return value;
        },
        find: async (value) => stored.find((one) => one === value),
      });
    const save = () =>
      create(text).then(
        (made) => given.push(made),
        () => given.push('failed'),
      );
    return (
      <button type="button" onClick={save}>
        save
      </button>
    );
  }
  show(<Editor text="a" />);
  await button('save').click();
  await expect.poll(() => given).toEqual(['failed']);
  await button('save').click();
  await button(/取\s?消/).click();
  await expect.poll(() => given).toEqual(['failed', 'a']);
  // Cancelling gave the found record without a second send.
  expect(stored).toEqual(['a']);
  await button('save').click(); // that one is news
  await expect.poll(() => given).toEqual(['failed', 'a', 'a']);
  await button('save').click();
  await expect.poll(() => given.at(-1)).toBe('failed');
  await button('save').click();
  await button('再存一条').click();
  await expect.poll(() => stored).toEqual(['a', 'a', 'a', 'a']);
});
