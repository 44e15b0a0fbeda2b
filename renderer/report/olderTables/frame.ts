/**
 * `lmtable` for a confined page whose scripts name it: a classic script of its own among the page's files. The page can save
 * and open nothing itself, so files and links go to the script that speaks with the client.
 */
import { chartshow } from '../../charts';
import { saveFilesWith } from '../../platform/download';
import { openAddressesWith } from '../../platform/openAddress';
import { setConfig } from '../../widgets/base/config';
import { lmtable } from './index';

// A confined page has no storage that could tell.
const language = document.documentElement.lang === 'en' ? 'en' : 'zh';
setConfig({ language });
chartshow.setLang(language);
saveFilesWith((file, name) => window.dispatchEvent(new CustomEvent('page-file', { detail: { file, name } })));
openAddressesWith((address) => window.dispatchEvent(new CustomEvent('page-link', { detail: address })));
Object.assign(window, { lmtable });
