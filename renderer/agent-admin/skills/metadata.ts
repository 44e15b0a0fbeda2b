/** The free keys of a skill while they are edited as texts. */

export interface MetadataPair {
  key: string;
  value: string;
  /** What was stored, with the text that it reads as: an untouched value goes back as it came. */
  stored?: { key: string; text: string; value: unknown };
}

type Metadata = Record<string, unknown>;

/** These have fields of their own. */
export const METADATA_RESERVED_KEYS: ReadonlySet<string> = new Set(['scope', 'category']);

const textOf = (value: unknown): string => (typeof value === 'string' ? value : (JSON.stringify(value) ?? ''));

export function metadataToPairs(metadata: unknown): MetadataPair[] {
  if (typeof metadata !== 'object' || metadata === null) return [];
  return Object.entries(metadata)
    .filter(([key]) => !METADATA_RESERVED_KEYS.has(key))
    .map(([key, value]) => ({ key, value: textOf(value), stored: { key, text: textOf(value), value } }));
}

const LONGEST_NUMBER = 15;

function parseValue(text: string): unknown {
  const plain = text.trim();
  if (!plain) return '';
  if (plain === 'true' || plain === 'false') return plain === 'true';
  if (/^-?\d+(\.\d+)?$/.test(plain) && plain.length <= LONGEST_NUMBER) return Number(plain);
  if (/^(\{.*\}|\[.*\])$/s.test(plain)) {
    try {
      return JSON.parse(plain);
    } catch {
      return text;
    }
  }
  return text;
}

/** Undefined when no key was written. */
export function pairsToMetadata(pairs: readonly Partial<MetadataPair>[] | undefined): Metadata | undefined {
  const written = (pairs ?? []).flatMap(({ key = '', value, stored }): [string, unknown][] => {
    const name = key.trim();
    if (!name || METADATA_RESERVED_KEYS.has(name)) return [];
    const text = String(value ?? '');
    const isUntouched = stored && stored.key === name && stored.text === text;
    return [[name, isUntouched ? stored.value : parseValue(text)]];
  });
  return written.length ? Object.fromEntries(written) : undefined;
}
