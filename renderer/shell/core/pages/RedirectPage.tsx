import { use, useEffect } from 'react';
import { UNSAFE_DataRouterContext as RouterContext, useLocation } from 'react-router';
import { LoadingPage } from './LoadingPage';

/** Leads on to another page, and stands in for it until it can show. */
export function RedirectPage({ to }: { to: string }) {
  const router = use(RouterContext)?.router;
  const { key } = useLocation();
  useEffect(() => {
    // While this page waited, the user may have gone elsewhere: to a page that is still loading.
    if (router?.state.location.key === key) void router.navigate(to, { replace: true });
  }, [router, key, to]);
  return <LoadingPage />;
}
