import type { LocalSpace } from '../../bridge/records';
import { windowBackground } from '../host/AppWindows';
import type { LocalSpaces } from '../host/LocalSpaces';
import type { SettingsStore } from '../host/SettingsStore';
import type { Broadcast } from './broadcast';
import type { Handle } from './RequestTable';

export function registerSettingsIpc(
  handle: Handle,
  settings: SettingsStore,
  spaces: Pick<LocalSpaces, 'syncLocalSpaceWatchers'>,
  broadcast: Broadcast,
): void {
  const setLocalSpaces = (list: unknown): LocalSpace[] => {
    if (!Array.isArray(list)) throw new Error('A list of local spaces is expected');
    const stored = settings.setLocalSpaces(list);
    spaces.syncLocalSpaceWatchers();
    broadcast('settings:localSpacesChanged', undefined);
    return stored;
  };

  handle('settings:getAll', () => ({ ...settings.getAll(), local_spaces: settings.ensureLocalSpaces() }));
  handle('settings:get', (_sender, key) => settings.get(key));
  handle('settings:set', async (sender, key, value) => {
    if (key === 'local_spaces') setLocalSpaces(value);
    else settings.set(key, value);
    if (key === 'theme_dark') await sender.setBackgroundColor(windowBackground(value === true));
  });
  handle('settings:getLocalSpaces', () => settings.ensureLocalSpaces());
  handle('settings:setLocalSpaces', (_sender, list) => setLocalSpaces(list));
}
