import { randomUUID } from 'node:crypto';
import { chmod, constants, copyFile, mkdir, readFile, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { sha256 } from '../sha256';

/** What a file held before an agent wrote into it: a copy, and the file from which it comes. */
export interface EarlierVersion {
  copy: string;
  path: string;
}

/**
 * Keeps the user's files as they were before an agent of a conversation has replaced them. What the agent itself wrote last
 * is no such version; what somebody has changed since is.
 */
export class EarlierVersions {
  /** Those of the present call. */
  readonly kept: EarlierVersion[] = [];
  private readonly folder: string;

  constructor(folder: string, conversation: string) {
    this.folder = join(folder, sha256(conversation));
  }

  /** Nothing is written when the copy can't be made: the only version would be gone. */
  async replace(path: string, write: () => Promise<void>): Promise<void> {
    const mark = join(this.folder, `${sha256(path)}.last`);
    const now = await stateOf(path);
    if (now && now !== (await readFile(mark, 'utf8').catch(() => undefined))) await this.keep(path);
    await write();
    await mkdir(this.folder, { recursive: true });
    await writeFile(mark, (await stateOf(path)) ?? '');
  }

  private async keep(path: string): Promise<void> {
    await mkdir(this.folder, { recursive: true });
    const copy = join(this.folder, randomUUID());
    await copyFile(path, copy, constants.COPYFILE_FICLONE);
    await chmod(copy, 0o600);
    this.kept.push({ copy, path });
  }
}

/** By which a changed file is told; undefined for one that holds nothing, or isn't there. */
async function stateOf(path: string): Promise<string | undefined> {
  const found = await stat(path).catch(() => undefined);
  return found?.isFile() && found.size > 0 ? `${found.size} ${found.mtimeMs}` : undefined;
}
