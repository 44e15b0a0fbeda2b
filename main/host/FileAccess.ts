/*
 * Remembers for each window which paths its dialogs returned, and checks reads and writes of pages
 * against them. Writing needs such a path; reading also accepts files in a registered local
 * folder. Both work on the real path behind links, and writing goes through replace, which the
 * host can call directly without the check.
 */
import { writeFile } from 'node:fs/promises';
import type { FileContent, OpenDialogOptions, SaveDialogOptions } from '../../bridge/records';
import { realPathOf } from '../agent/policy/paths';
import { replaceFile } from '../agent/tools/files';
import type { ClientWindow, Platform } from '../platform/types';
import type { UserFiles } from '../platform/UserFiles';
import type { LocalSpaces } from './LocalSpaces';

/** Lets pages read and write the files that the user has chosen in a dialog, and no others. */
export class FileAccess {
  /** What the dialogs of each window returned in this run. */
  private readonly chosen = new WeakMap<ClientWindow, Set<string>>();

  constructor(
    private readonly platform: Pick<Platform, 'showSaveDialog' | 'showOpenDialog'>,
    private readonly spaces: Pick<LocalSpaces, 'findSpaceForPath'>,
    private readonly files: UserFiles,
  ) {}

  async showSaveDialog(sender: ClientWindow, options: SaveDialogOptions): Promise<string | undefined> {
    const path = await this.platform.showSaveDialog(sender, options);
    // A dialog without a result adds nothing.
    if (path) this.remember(sender, [path]);
    return path;
  }

  async showOpenDialog(sender: ClientWindow, options: OpenDialogOptions): Promise<string[] | undefined> {
    const paths = await this.platform.showOpenDialog(sender, options);
    if (paths) this.remember(sender, paths);
    return paths;
  }

  async writeFile(sender: ClientWindow, path: string, content: FileContent): Promise<void> {
    // Compares the text of the path, so a page must pass it exactly as the dialog returned it.
    if (!this.chosen.get(sender)?.has(path)) throw new Error('Invalid file path');
    await this.replace(path, typeof content === 'string' ? content : Buffer.from(content.base64, 'base64'));
  }

  /** For the host itself. Fails in time when the drive has gone. */
  async replace(path: string, content: string | Uint8Array): Promise<void> {
    // With links resolved first, a link stays a link and the file behind it gets the new content.
    const target = await realPathOf(path, this.files);
    await replaceFile(target, (newFile) => writeFile(newFile, content));
  }

  /** Files of the registered local folders can be read too. */
  async readFile(sender: ClientWindow, path: string): Promise<string> {
    const real = this.chosen.get(sender)?.has(path)
      ? await realPathOf(path, this.files)
      : await this.realPathInLocalSpace(path);
    // No size limit applies here, so the whole file is held in memory.
    const file = await this.files.read(real, Number.POSITIVE_INFINITY);
    if (!file) throw new Error(`Not a regular file: ${path}`);
    // A byte order mark stays in the text, so a page that writes the text back does not lose it.
    // Bytes that are not valid UTF-8 become replacement characters.
    return new TextDecoder('utf-8', { ignoreBOM: true }).decode(file.bytes);
  }

  private async realPathInLocalSpace(path: string): Promise<string> {
    // A failed search and a path outside the folders end in the same error, which tells the page
    // nothing about the disk.
    const found = await this.spaces.findSpaceForPath(path).catch(() => undefined);
    if (!found) throw new Error('Invalid file path');
    return found.real;
  }

  /**
   * Adds to earlier choices, so a file from a previous dialog stays open to the window.
   */
  private remember(window: ClientWindow, paths: string[]): void {
    this.chosen.set(window, new Set([...(this.chosen.get(window) ?? []), ...paths]));
  }
}
