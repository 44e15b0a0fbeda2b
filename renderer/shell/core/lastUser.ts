import type { User } from './auth';
import { storage } from './storage';

type LastUser = Pick<User, 'id' | 'username' | 'name'>;

/** Who used this device last, so that the login page can offer the name again. */
export function setLastUserStorage(user: User): void {
  storage.setJSON('last_user', { id: user.id, username: user.username, name: user.name } satisfies LastUser);
}

export function getLastUserStorage(): LastUser | undefined {
  return storage.getJSON<LastUser>('last_user') ?? undefined;
}
