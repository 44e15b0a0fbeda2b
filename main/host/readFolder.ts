import type { Dirent } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { setImmediate as nextTurn } from 'node:timers/promises';

const byName = new Intl.Collator().compare;

/** So many entries are dealt with at once: all windows wait meanwhile. */
export const PIECE = 1000;

/** The wanted entries of a folder by name. Others get their turn in between, however many there are. */
export async function readFolder(folder: string, isWanted: (entry: Dirent) => boolean): Promise<Dirent[]> {
  // Not `opendir`: on drives that name no kinds it asks for each entry's while everybody waits.
  const entries = (await readdir(folder, { withFileTypes: true })).filter(isWanted);
  const pieces: Dirent[][] = [];
  for (let at = 0; at < entries.length; at += PIECE) {
    if (at > 0) await nextTurn();
    pieces.push(entries.slice(at, at + PIECE).sort((one, other) => byName(one.name, other.name)));
  }
  while (pieces.length > 1) pieces.push(await merge(pieces.shift() ?? [], pieces.shift() ?? []));
  return pieces[0] ?? [];
}

async function merge(one: Dirent[], other: Dirent[]): Promise<Dirent[]> {
  const merged: Dirent[] = [];
  let [inOne, inOther] = [0, 0];
  for (;;) {
    const [first, second] = [one[inOne], other[inOther]];
    if (!first) return merged.concat(other.slice(inOther));
    if (!second) return merged.concat(one.slice(inOne));
    if (byName(first.name, second.name) <= 0) {
      merged.push(first);
      inOne += 1;
    } else {
      merged.push(second);
      inOther += 1;
    }
    if (merged.length % PIECE === 0) await nextTurn();
  }
}
