/** Files of the user's machine, which the host reads and writes. */
import { desktopBridge } from '../shell/core/bridge';
import { i18n } from '../shell/core/translations';

const saveFilters = () => [
  { name: i18n.t('components/files:kinds.json'), extensions: ['json'] },
  { name: i18n.t('components/files:kinds.workbook'), extensions: ['xlsx', 'xls', 'csv'] },
  { name: i18n.t('components/files:kinds.all'), extensions: ['*'] },
];

type Content = Parameters<NonNullable<ReturnType<typeof desktopBridge>>['file']['writeFile']>[1];

export const fileOps = {
  /** Asks where to save. A cancelled dialog writes nothing. */
  async download(data: Content, fileName: string): Promise<void> {
    const host = desktopBridge()?.file;
    const path = await host?.showSaveDialog({ defaultPath: fileName, filters: saveFilters() });
    if (path) await host?.writeFile(path, data);
  },

  /** A file that the user picks, as text: `accept` lists extensions, ".json,.txt". Nothing when the dialog is cancelled. */
  async pickFile(accept = '*'): Promise<{ name: string; content: string } | undefined> {
    const host = desktopBridge()?.file;
    const extensions = accept.split(',').map((extension) => extension.trim().replace('.', ''));
    const [path] =
      (await host?.showOpenDialog({
        properties: ['openFile'],
        filters: [{ name: i18n.t('components/files:kinds.file'), extensions }],
      })) ?? [];
    if (!path || !host) return undefined;
    return { name: path.split(/[\\/]/).at(-1) || 'file', content: await host.readFile(path) };
  },
};
