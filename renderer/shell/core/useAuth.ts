/*
 * Takes the rights, the user and the login state from the store and returns them together with
 * tests bound to them. The memo hands out the same object until one of these three changes, so
 * callers can list it as a dependency.
 */
import { useMemo } from 'react';
import { selectIsAuthenticated, selectPermissions, selectUser } from './auth';
import { useAppStore } from './store';

/** Tests over the login itself; `useFeaturePermission` has the rights to pages and actions. */
export function useAuth() {
  const permissions = useAppStore(selectPermissions);
  const user = useAppStore(selectUser);
  const isAuthenticated = useAppStore(selectIsAuthenticated);
  return useMemo(() => {
    const hasPermission = (permission: string) => permissions.includes(permission);
    const hasRole = (role: string) => user?.role === role;
    return {
      permissions,
      user,
      isAuthenticated,
      hasPermission,
      hasAnyPermission: (list: string[]) => list.some(hasPermission),
      // An empty list passes here, while hasAnyPermission refuses it.
      hasAllPermissions: (list: string[]) => list.every(hasPermission),
      hasRole,
      isAdmin: () => hasRole('admin') || hasPermission('admin'),
    };
  }, [permissions, user, isAuthenticated]);
}
