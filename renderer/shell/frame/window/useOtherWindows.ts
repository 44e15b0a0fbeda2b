import { useEffect } from 'react';
import { auth, type User } from '../../core/auth';
import { storage } from '../../core/storage';

const differs = (now: unknown, shown: unknown) => Boolean(now && shown) && String(now) !== String(shown);

/**
 * Windows share the token of a user who stays logged in. When somebody else logs in in another window, or enters another
 * organisation there, this one would go on showing the old data and write into the new, so it begins anew.
 */
export function useOtherWindows(): void {
  useEffect(() => {
    const follow = ({ key }: StorageEvent) => {
      const { user } = auth.get();
      const isOtherUser = key === 'user' && differs(storage.getJSON<User>('user')?.id, user?.id);
      const isOtherOrg = key === 'orgId' && differs(storage.getJSON('orgId'), user?.org?.id);
      if (isOtherUser || isOtherOrg) location.reload();
    };
    window.addEventListener('storage', follow);
    return () => window.removeEventListener('storage', follow);
  }, []);
}
