/**
 * Pages that are embedded elsewhere can hide the header and the sidebar. An address sets that once, and it holds for the
 * pages that follow in this tab: the same user also opens the platform by itself, and needs its sidebar there.
 */
import { useEffect, useMemo } from 'react';
import { useAddressPlace } from './addressQuery';

export interface EmbedLayoutOptions {
  hideHeader: boolean;
  hideSidebar: boolean;
}

type Place = { search?: string; hash?: string };

const PARAMETERS = [
  { name: 'hide_header', key: 'hideHeader' },
  { name: 'hide_sidebar', key: 'hideSidebar' },
] as const;

const STORAGE_KEY = 'embed_layout';
const DEFAULTS: EmbedLayoutOptions = { hideHeader: false, hideSidebar: false };

/** What an address sets; the query wins over the fragment. Only "1" switches an option on. */
export function getEmbedLayoutOverrides({ search = '', hash = '' }: Place): Partial<EmbedLayoutOptions> {
  const places = [search.replace(/^\?/, ''), hash.replace(/^#/, '')].map((text) => new URLSearchParams(text));
  const overrides: Partial<EmbedLayoutOptions> = {};
  for (const { name, key } of PARAMETERS) {
    const value = places.map((place) => place.get(name)).find((text) => text !== null);
    if (value !== undefined) overrides[key] = value === '1';
  }
  return overrides;
}

export function readEmbedLayoutOptions(): EmbedLayoutOptions {
  try {
    const stored: Partial<EmbedLayoutOptions> | null = JSON.parse(sessionStorage.getItem(STORAGE_KEY) ?? 'null');
    return { hideHeader: stored?.hideHeader === true, hideSidebar: stored?.hideSidebar === true };
  } catch {
    return { ...DEFAULTS };
  }
}

function keepEmbedLayoutOptions(options: EmbedLayoutOptions): void {
  try {
    sessionStorage.setItem(STORAGE_KEY, JSON.stringify(options));
  } catch {
    // Without room to store them they hold for this page alone.
  }
}

/** The options in force. */
export function useEmbedLayoutOptions(): EmbedLayoutOptions {
  const { search, hash } = useAddressPlace();
  const [options, isSetHere] = useMemo(() => {
    const overrides = getEmbedLayoutOverrides({ search, hash });
    return [{ ...readEmbedLayoutOptions(), ...overrides }, Object.keys(overrides).length > 0] as const;
  }, [search, hash]);
  useEffect(() => {
    if (isSetHere) keepEmbedLayoutOptions(options);
  }, [options, isSetHere]);
  return options;
}

/** Carries an address's options into a path of this application, which keeps those that it names itself. */
export function mergeEmbedLayoutParams(path: string, place: Place = {}): string {
  const overrides = getEmbedLayoutOverrides(place);
  if (!Object.keys(overrides).length) return path;
  const target = new URL(path, 'https://application.invalid');
  for (const { name, key } of PARAMETERS) {
    const value = overrides[key];
    if (value !== undefined && !target.searchParams.has(name)) target.searchParams.set(name, value ? '1' : '0');
  }
  return target.pathname + target.search + target.hash;
}
