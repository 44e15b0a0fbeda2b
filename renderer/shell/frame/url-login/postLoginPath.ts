/** The page to open after a login: always a path within this application. */

import { LOGIN_PARAMETERS } from '../../../../bridge/addresses';

export const DEFAULT_POST_LOGIN_PATH = '/';
export const AUTH_PARAM_NAMES = [...LOGIN_PARAMETERS, 'redirect'] as const;

const POST_LOGIN_PATH_KEY = 'post_login_path';
const PLACEHOLDER = 'https://application.invalid';

export interface Place {
  pathname?: string;
  search?: string;
  hash?: string;
}

/** Undefined for what could lead anywhere else. */
export function sanitizePostLoginPath(path: unknown): string | undefined {
  if (typeof path !== 'string') return undefined;
  const text = path.trim();
  if (!text.startsWith('/') || text.startsWith('//') || text.includes('\\')) return undefined;
  const target = URL.canParse(text, PLACEHOLDER) ? new URL(text, PLACEHOLDER) : undefined;
  if (target?.origin !== PLACEHOLDER) return undefined;
  const route = target.pathname + target.search + target.hash;
  return route.startsWith('//') ? undefined : route; // "/x/..//other.site" resolves to such a path
}

export function savePostLoginPath(path: string): void {
  try {
    sessionStorage.setItem(POST_LOGIN_PATH_KEY, path);
  } catch {
    // The page after the login is then the usual one.
  }
}

/** Gives the saved path once, then the fallback. */
export function consumePostLoginPath(fallback: string = DEFAULT_POST_LOGIN_PATH): string {
  return sanitizePostLoginPath(takeSavedPath()) ?? sanitizePostLoginPath(fallback) ?? DEFAULT_POST_LOGIN_PATH;
}

function takeSavedPath(): string | null {
  try {
    const saved = sessionStorage.getItem(POST_LOGIN_PATH_KEY);
    sessionStorage.removeItem(POST_LOGIN_PATH_KEY);
    return saved;
  } catch {
    return null;
  }
}

/** The present page without its login parameters. */
export function buildCurrentPageRedirect({ pathname, search = '', hash = '' }: Place, inHash: URLSearchParams): string {
  const query = withoutLogin(new URLSearchParams(search.replace(/^\?/, '')));
  const rest = withoutLogin(new URLSearchParams(inHash));
  const fragment = rest.size === inHash.size ? hash : rest.size > 0 ? `#${rest}` : '';
  const path = (pathname || DEFAULT_POST_LOGIN_PATH) + (query.size > 0 ? `?${query}` : '') + fragment;
  return sanitizePostLoginPath(path) ?? DEFAULT_POST_LOGIN_PATH;
}

export function withoutLogin(parameters: URLSearchParams): URLSearchParams {
  for (const name of AUTH_PARAM_NAMES) parameters.delete(name);
  return parameters;
}
