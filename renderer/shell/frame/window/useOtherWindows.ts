import { useEffect } from 'react';
import { auth } from '../../core/auth';
import { storage } from '../../core/storage';

/**
 * Windows share the token of a user who stays logged in. When another window enters another organisation, this one would
 * go on showing the old one and write into the new one, so it begins anew.
 */
export function useOtherWindows(): void {
  useEffect(() => {
    const follow = ({ key }: StorageEvent) => {
      const shown = auth.get().user?.org?.id;
      const entered = key === 'orgId' && storage.getJSON('orgId');
      if (shown !== undefined && entered && String(entered) !== String(shown)) location.reload();
    };
    window.addEventListener('storage', follow);
    return () => window.removeEventListener('storage', follow);
  }, []);
}
