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
  // They have been read by now, and the word that lets them stand in the page would let scripts run in its frames.
  for (const names of document.querySelectorAll('script[type=importmap]')) names.remove();
  runPageScripts();
});
