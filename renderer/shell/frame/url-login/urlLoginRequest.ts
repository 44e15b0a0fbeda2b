import { LOGIN_PARAMETERS } from '../../../../bridge/addresses';
import type { TextIn } from '../../../locales/texts';
import { mergeEmbedLayoutParams } from '../../core/embedLayout';
import {
  buildCurrentPageRedirect,
  DEFAULT_POST_LOGIN_PATH,
  type Place,
  sanitizePostLoginPath,
  withoutLogin,
} from './postLoginPath';

export type UrlLoginRequest =
  | { mode: 'token'; token: string; redirect: string }
  | { mode: 'password'; username: string; password: string; orgId?: string; redirect: string };

function parametersOf({ search = '', hash = '' }: Place) {
  const inQuery = new URLSearchParams(search.replace(/^\?/, ''));
  const inHash = new URLSearchParams(hash.replace(/^#/, ''));
  return { inHash, read: (name: string) => inQuery.get(name) ?? inHash.get(name) };
}

/** "redirect" alone logs nobody in. */
export function hasUrlLoginParameters(place: Place): boolean {
  const { read } = parametersOf(place);
  return LOGIN_PARAMETERS.some((name) => read(name) !== null);
}

/** The login that an address asks for. The message of its errors is a text key of the login pages. */
export function parseUrlLoginRequest({ pathname = DEFAULT_POST_LOGIN_PATH, search, hash }: Place): UrlLoginRequest {
  const place = { pathname, search, hash };
  const { inHash, read } = parametersOf(place);
  const asked = sanitizePostLoginPath(read('redirect'));
  const redirect = asked ? mergeEmbedLayoutParams(asked, place) : buildCurrentPageRedirect(place, inHash);

  const [token, username, password, organisation] = LOGIN_PARAMETERS.map(read);
  const byPassword = [username, password, organisation].some((value) => typeof value === 'string');
  if (typeof token === 'string') {
    if (byPassword) throw new UrlLoginError('tokenhemimachongtu');
    if (!token.trim()) throw new UrlLoginError('tokenweikong');
    return { mode: 'token', token: token.trim(), redirect };
  }
  if (!byPassword) throw new UrlLoginError('queshaodenglucanshu');
  const name = username?.trim();
  if (!name || !password) throw new UrlLoginError('yonghuminghemimaweikong');
  return { mode: 'password', username: name, password, orgId: organisation?.trim() || undefined, redirect };
}

/** An address that can't log anybody in, named by the key of its text in "pages/login". */
export class UrlLoginError extends Error {
  constructor(readonly reason: TextIn<'pages/login', 'link'>) {
    super(reason);
  }
}

/** Takes the login parameters out of the address, and so out of the history. The router doesn't notice. */
export function clearUrlLoginParameters(): void {
  const address = new URL(location.href);
  withoutLogin(address.searchParams);
  if (address.hash) {
    const route = new URL(address.hash.slice(1), address.origin);
    address.hash = buildCurrentPageRedirect(route, new URLSearchParams(route.hash.slice(1)));
  }
  history.replaceState(history.state, '', address);
}
