/** The folders of this computer that the user has registered with the client. */
import { useEffect, useState } from 'react';
import type { LocalSpace } from '../../../bridge/records';
import { desktopBridge } from './bridge';
import { i18n } from './translations';

const DEFAULT_NAME = '本地空间';

/** The host's list; it follows changes made in other windows. */
export function useLocalSpaces(): LocalSpace[] | undefined {
  const [spaces, setSpaces] = useState<LocalSpace[]>();
  useEffect(() => {
    const settings = desktopBridge()?.settings;
    if (!settings) return;
    const read = () => void settings.getLocalSpaces().then(setSpaces, () => {});
    read();
    return settings.onLocalSpacesChanged(read);
  }, []);
  return spaces;
}

export function getLocalSpaceDisplayName({ name, path }: Pick<LocalSpace, 'name' | 'path'>): string {
  // The host gives the first space its name before anybody has chosen a language.
  if (name.trim() === DEFAULT_NAME) return i18n.t('components/layout:bendikongjian');
  return name.trim() || folderName(path);
}

/** The last piece of a path of this or another system. */
export function folderName(path: string): string {
  return path.split(/[\\/]/).findLast((piece) => piece !== '') ?? path;
}
