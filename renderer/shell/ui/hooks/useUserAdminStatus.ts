/*
 * Decides from the type in the user record, or else in the profile, whether the user is an
 * administrator, and requests the profile when a token is stored without one.
 */
import { useEffect } from 'react';
import { fetchUserProfile, selectUser, selectUserProfile } from '../../core/auth';
import { storage } from '../../core/storage';
import { useAppStore } from '../../core/store';

const ADMINISTRATOR = 0;

/**
 * An empty text must be caught first, since Number('') is 0, the administrator's type. '0' gives
 * 0, 'abc' undefined.
 */
function normalizeType(value: unknown): number | undefined {
  if (value === null || value === undefined || value === '') return undefined;
  const type = Number(value);
  return Number.isNaN(type) ? undefined : type;
}

/** Whether the logged-in user is an administrator. */
export function useUserAdminStatus() {
  const user = useAppStore(selectUser);
  const profile = useAppStore(selectUserProfile);
  const hasToken = !!storage.get('token');
  useEffect(() => {
    if (hasToken && !profile) void fetchUserProfile();
  }, [hasToken, profile]);
  const userType = normalizeType(user?.type) ?? normalizeType(profile?.type);
  return {
    userType,
    isAdmin: userType === ADMINISTRATOR,
    isNonAdmin: userType !== undefined && userType !== ADMINISTRATOR,
    loading: hasToken && userType === undefined && !profile,
  };
}
