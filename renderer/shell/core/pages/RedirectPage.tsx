import { use, useEffect } from 'react';
import { UNSAFE_DataRouterContext as RouterContext, useLocation } from 'react-router';
import { LoadingPage } from './LoadingPage';

/** Leads on to another page, and stands in for it until it can show. */
export function RedirectPage({ to }: { to: string }) {
  const router = use(RouterContext)?.router;
  const { key, pathname } = useLocation();
  useEffect(() => {
    // While this page waited, the user may have gone elsewhere: to a page that is still loading. Addresses that a notice
    // has set all have the same key.
    const now = router?.state.location;
    if (now?.key === key && now.pathname === pathname) void router?.navigate(to, { replace: true });
  }, [router, key, pathname, to]);
  return <LoadingPage />;
}
