/**
 * `lmtable` for a confined page whose scripts name it: a classic script of its own among the page's files. The page can save
 * nothing itself, so its files go to the script that speaks with the client.
 */
import { saveFilesWith } from '../../platform/download';
import { lmtable } from './index';

saveFilesWith((file, name) => window.dispatchEvent(new CustomEvent('page-file', { detail: { file, name } })));
Object.assign(window, { lmtable });
