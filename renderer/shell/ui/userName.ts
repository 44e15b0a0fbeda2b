interface UserRecord {
  name?: unknown;
  realname?: unknown;
  nickname?: unknown;
  real_name?: unknown;
  username?: unknown;
  phone?: unknown;
  id?: unknown;
}

/** The name by which a user is shown; undefined when the record has none. */
export function getUserDisplayName(user: UserRecord | null | undefined): string | undefined {
  const names = [user?.name, user?.realname, user?.nickname, user?.real_name, user?.username, user?.phone];
  return names.map((name) => (typeof name === 'string' ? name.trim() : '')).find(Boolean);
}

/** The name with the login name behind it, so that two people of one name can be told apart in a list. */
export function getUserDisplayLabel(user: UserRecord | null | undefined): string {
  const name = getUserDisplayName(user) ?? '';
  const login = typeof user?.username === 'string' ? user.username.trim() : '';
  return name && login && login !== name ? `${name} (${login})` : name;
}
