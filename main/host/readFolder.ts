import type { Dirent } from 'node:fs';
import { opendir } from 'node:fs/promises';
import { setImmediate as nextTurn } from 'node:timers/promises';

const byName = new Intl.Collator().compare;

/** So many entries are dealt with at once: all windows wait meanwhile. */
export const PIECE = 1000;

/** The wanted entries of a folder by name. Others get their turn in between, however many there are. */
export async function readFolder(folder: string, isWanted: (entry: Dirent) => boolean): Promise<Dirent[]> {
  const pieces: Dirent[][] = [[]];
  for await (const entry of await opendir(folder, { bufferSize: PIECE })) {
    if (!isWanted(entry)) continue;
    if (pieces[0]?.length === PIECE) pieces.unshift([]);
    pieces[0]?.push(entry);
  }
  for (const piece of pieces) {
    piece.sort((one, other) => byName(one.name, other.name));
    if (pieces.length > 1) await nextTurn();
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
