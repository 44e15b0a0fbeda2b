import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, dirname, isAbsolute, join } from 'node:path';
import type { FileFilter, OpenDialogOptions, SaveDialogOptions } from '../../bridge/records';
import { chooseWithPowerShell, chooseWithScript, chooseWithZenity } from './commandDialogs';
import { chooseWithPortal } from './portalDialog';

export interface FileDialog {
  kind: 'save' | 'open' | 'folder';
  multiple: boolean;
  filters: { name: string; patterns: string[] }[];
  /** Where the dialog begins, and the name that it suggests; empty for none. */
  folder: string;
  name: string;
  /** The X11 window that the dialog belongs to. */
  parent?: number;
}

/** One way to ask the user. Gives the chosen paths, none when cancelled, and fails when the system lacks it. */
type Chooser = (dialog: FileDialog) => Promise<string[]>;

const systemChoosers: Partial<Record<NodeJS.Platform, Chooser[]>> = {
  linux: [chooseWithPortal, chooseWithZenity],
  darwin: [chooseWithScript],
  win32: [chooseWithPowerShell],
};

/** The system's file dialogs. */
export class Dialogs {
  private readonly choosers: Chooser[];

  constructor(options: { headless: boolean; userDataDir: string }) {
    const { headless, userDataDir } = options;
    this.choosers = headless ? [createStandIn(userDataDir)] : (systemChoosers[process.platform] ?? []);
  }

  async save({ defaultPath, filters }: SaveDialogOptions, parent?: number): Promise<string | undefined> {
    const [path] = await this.choose({
      kind: 'save',
      multiple: false,
      filters: readFilters(filters),
      ...place(defaultPath),
      parent,
    });
    return path;
  }

  async open({ properties = [], filters }: OpenDialogOptions, parent?: number): Promise<string[] | undefined> {
    const kind = properties.includes('openDirectory') ? 'folder' : 'open';
    const multiple = properties.includes('multiSelections');
    const paths = await this.choose({ kind, multiple, filters: readFilters(filters), ...place(), parent });
    return paths.length > 0 ? paths : undefined;
  }

  private async choose(dialog: FileDialog): Promise<string[]> {
    const failures: unknown[] = [];
    for (const choose of this.choosers) {
      try {
        return await choose(dialog);
      } catch (error) {
        failures.push(error);
      }
    }
    const advice = process.platform === 'linux' ? '. Install xdg-desktop-portal or zenity' : '';
    throw new AggregateError(failures, `The system shows no file dialog${advice}`);
  }
}

function readFilters(filters: FileFilter[] = []): FileDialog['filters'] {
  return filters.map(({ name, extensions }) => ({
    name,
    patterns: extensions.map((extension) => (extension === '*' ? '*' : `*.${extension}`)),
  }));
}

function place(path = ''): Pick<FileDialog, 'folder' | 'name'> {
  return isAbsolute(path) ? { folder: dirname(path), name: basename(path) } : { folder: homedir(), name: path };
}

/**
 * Without a display nobody can answer, so a test does it beforehand: "dialogs.json" in the user-data folder holds a list of
 * answers, each a list of paths. Each dialog takes the first of them, and counts as cancelled when there is none.
 */
function createStandIn(userDataDir: string): Chooser {
  const file = join(userDataDir, 'dialogs.json');
  return async () => {
    if (!existsSync(file)) return [];
    const [answer = [], ...later] = JSON.parse(readFileSync(file, 'utf8')) as string[][];
    writeFileSync(file, JSON.stringify(later));
    return answer;
  };
}
