/*
 * Lets the user pick the folder for a task from the local spaces, the folder already bound to the
 * task, or the system's folder dialog. The parent holds the choice and learns of it through
 * onChange; nothing is bound here. Without the desktop bridge the select is disabled.
 */
import { Select } from 'antd';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../services/agent/request';
import { desktopBridge } from '../../shell/core/bridge';
import { getLocalSpaceDisplayName, useLocalSpaces } from '../../shell/core/localSpaces';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { useTold } from '../parts/useTold';
import { ADD_LOCAL_SPACE_VALUE, withFolder } from './folder';

interface FolderSelectProps {
  taskId?: Id;
  /** The user's choice; undefined while he has made none. */
  value?: string;
  /** An empty path is the folder that the client keeps for the task. */
  onChange(path: string): void;
}

/** The folder of this computer in which a task works. */
export function FolderSelect({ taskId, value, onChange }: FolderSelectProps) {
  const { t } = useTranslation('pages/automation');
  const told = useTold();
  const spaces = useLocalSpaces() ?? [];
  const { value: binding } = useLoaded(taskId, async (id) =>
    desktopBridge()?.automation.getWorkspaceBindingStatus(String(id)),
  );
  // An empty string is a choice too and wins over the bound folder, because ?? passes over null
  // and undefined alone.
  const path = value ?? (binding?.mode === 'selected' ? binding.path : '');

  const pick = () =>
    told(
      async () => {
        const { file, settings } = desktopBridge() ?? {};
        // A dialog closed without a choice leaves nothing in chosen, and the next line ends the
        // pick with the old value in place.
        const [chosen] = (await file?.showOpenDialog({ properties: ['openDirectory'] })) ?? [];
        if (!chosen || !settings) return;
        // The space is stored before the choice is reported. If storing fails, onChange is not
        // reached and the selection stays.
        await settings.setLocalSpaces(withFolder((await settings.getLocalSpaces()) ?? [], chosen));
        onChange(chosen);
      },
      { failure: t('selectFolderFailed') },
    );
  // The path may be missing from the spaces; it then gets an option of its own below.
  const known = spaces.some((space) => space.path === path);
  return (
    <Select
      aria-label={t('fields.folder')}
      disabled={!desktopBridge()}
      value={path}
      onChange={(next: string) => (next === ADD_LOCAL_SPACE_VALUE ? void pick() : onChange(next))}
      options={[
        { value: '', label: t('managedFolder') },
        ...(path && !known ? [{ value: path, label: path }] : []),
        ...spaces.map((space) => ({ value: space.path, label: getLocalSpaceDisplayName(space), title: space.path })),
        { value: ADD_LOCAL_SPACE_VALUE, label: t('otherFolder') },
      ]}
    />
  );
}
