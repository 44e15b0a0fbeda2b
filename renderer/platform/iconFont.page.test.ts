/*
 * Checks that a class name from the older icon set still gives a glyph in the page, and that a
 * canvas can draw one by its character.
 */
import { expect, test } from 'vitest';
import { loadIconFont } from './iconFont';

test('icons of older records show, on the page and on a canvas', async () => {
  const icon = document.createElement('i');
  icon.className = 'fa fa-minus-square-o';
  document.body.append(icon);
  await loadIconFont('\uf147');
  const { content, fontFamily } = getComputedStyle(icon, '::before');
  expect([content, fontFamily]).toEqual([expect.stringContaining('\uf146'), expect.stringContaining('Font Awesome')]);
  const pen = document.createElement('canvas').getContext('2d')!;
  // Both lists end in the same fallback, so equal widths would mean that the icon font was not
  // there.
  const widths = ['16px fontawesome, monospace', '16px monospace'].map((font) => {
    pen.font = font;
    return pen.measureText('\uf147').width;
  });
  expect(widths[0]).not.toBe(widths[1]);
  icon.remove();
});
