/*
 * Gives two functions for skills as zip files: one downloads a skill, the other installs an
 * archive into the given namespace and then calls onImported.
 */
import { useTranslation } from 'react-i18next';
import { downloadBlob, sanitizeFileName } from '../../platform/download';
import { quietAgentApi } from '../../services/agent/quietApi';
import type { SkillConfig } from '../../services/agent/skills';
import { useTold } from '../parts/useTold';

/** Skills as archives, in and out. */
export function useSkillArchives(namespace: string, onImported: () => unknown) {
  const { t } = useTranslation('pages/skills');
  const told = useTold();
  return {
    // The file is named after the skill's name, not its display_name.
    exportZip: ({ id, name }: SkillConfig) =>
      told(async () => downloadBlob(await quietAgentApi.downloadSkillZip(id), `${sanitizeFileName(name)}.zip`), {
        failure: t('skillManager.exportFailed'),
      }),
    async importZip(archive: File): Promise<void> {
      await told(() => quietAgentApi.installSkillFromZip(archive, '', namespace), {
        success: t('skillManager.imported'),
        failure: t('skillManager.importFailed'),
      });
      // Called whatever told gives back, so callers must not take it as a sign of success.
      await onImported();
    },
  };
}
