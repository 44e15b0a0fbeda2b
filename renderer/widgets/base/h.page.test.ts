/*
 * Builds real elements with `h` and checks what the page then holds: class names, attributes,
 * styles, markup and which listeners run. It needs a DOM, since clicks are sent through live
 * elements and styles are read back from them.
 */
import { expect, test, vi } from 'vitest';
import { ElementWrapper, h } from './h';

test('the builder makes an element with all that a caller chains', () => {
  const onClick = vi.fn();
  // The two spaces matter: `classList.add` throws on an empty name, so the text has to be split at
  // runs of white space.
  const wrapper = h('input', 'one  two')
    .attr({ type: 'text', 'data-row': 3, title: null })
    .css({ width: '10px', '--tone': 'red' })
    .addClass('three')
    .active(true)
    .val('text')
    .on('click', onClick);
  const { el } = wrapper;
  el.click();
  expect(onClick).toHaveBeenCalledOnce();
  expect([el.className, el.type, wrapper.attr('data-row'), wrapper.val()]).toEqual([
    'one two three active',
    'text',
    '3',
    'text',
  ]);
  expect([el.style.width, el.style.getPropertyValue('--tone')]).toEqual(['10px', 'red']);
  expect(wrapper.cssRemoveKeys('width').el.style.width).toBe('');
  expect(wrapper.hide().el.style.display).toBe('none');
  expect(wrapper.is_show(true).el.style.display).toBe('');
});

test('children may be wrappers, elements and texts, and empty ones add nothing', () => {
  // Of the last three children only 0 leaves a trace: it becomes the text "0", right after "text".
  const box = h('div').children(h('b').innerText('<i>'), document.createElement('hr'), 'text', '', null, 0);
  expect(box.el.innerHTML).toBe('<b>&lt;i&gt;</b><hr>text0');
  expect(box.contains(box.el.querySelector('b'))).toBe(true);
});

test('an event name that ends in ".stop" keeps the event from the elements above', () => {
  const [above, inside] = [vi.fn(), vi.fn()];
  const button = h('button').on('click.stop', inside);
  // The button joins its parent after both listeners exist, so the click would bubble to `above`
  // if nothing stopped it.
  h('div').on('click', above).child(button);
  button.el.click();
  expect([inside.mock.calls.length, above.mock.calls.length]).toEqual([1, 0]);
});

test('other builders extend the wrapper with a tag and class of their own', () => {
  class Icon extends ElementWrapper {
    constructor(name: string) {
      super('div', `icon ${name}`);
    }
  }
  expect(new Icon('bold').addClass('active').el.className).toBe('icon bold active');
});
