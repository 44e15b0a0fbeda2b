import { lazy, Suspense } from 'react';
import { Outlet, useLocation } from 'react-router';
import { addressQuery } from '../../core/addressQuery';
import { useEmbedLayoutOptions } from '../../core/embedLayout';
import { LoadingPage } from '../../core/pages/LoadingPage';
import { hasUrlLoginParameters } from './urlLoginRequest';

const UrlLogin = lazy(() => import('./UrlLogin'));

/** Around all pages: an address with login parameters logs the user in before its page opens. */
export function UrlLoginGate() {
  const { pathname, search, hash } = useLocation();
  useEmbedLayoutOptions();
  // The parameters may also stand before the route: "?token=…#/page".
  const place = { pathname, search: `?${addressQuery({ search: location.search, hash: search })}`, hash };
  if (!hasUrlLoginParameters(place)) return <Outlet />;
  return (
    <Suspense fallback={<LoadingPage />}>
      <UrlLogin place={place} />
    </Suspense>
  );
}
