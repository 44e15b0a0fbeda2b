/**
 * What runs in the frame of a page that may load from certain sites: the page's own scripts, once this has closed the one
 * way out that no policy knows.
 */
import './noCalls';
import { listen } from '../base/events';
import { connectFrame, KEY_ATTRIBUTE } from './frameDocument';
import { runPageScripts } from './pageScripts';

// Before any script of the page or of an allowed site could read it.
connectFrame('', document.currentScript?.getAttribute(KEY_ATTRIBUTE) ?? '', true);

const release = listen(document, 'readystatechange', () => {
  release();
  runPageScripts();
});
