import { listen, type Release } from './events';

/**
 * The Tab key passes over all that lies in an element, and leads out of it whoever got in by a click: the controls on a page
 * that is being laid out belong to its readers, and would stand between the author and his tools.
 */
export function passOver(content: HTMLElement): Release {
  return listen(window, 'keydown', (event) => {
    // An editor on the page may have use for the key.
    if (event.key !== 'Tab' || event.defaultPrevented || content.inert) return;
    content.inert = true; // until the browser has found the next stop
    setTimeout(() => {
      content.inert = false;
    });
  });
}
