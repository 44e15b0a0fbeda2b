import { lazy, Suspense } from 'react';
import { Outlet } from 'react-router';
import { useAddressPlace } from '../../core/addressQuery';
import { useEmbedLayoutOptions } from '../../core/embedLayout';
import { LoadingPage } from '../../core/pages/LoadingPage';
import { hasUrlLoginParameters } from './urlLoginRequest';

const UrlLogin = lazy(() => import('./UrlLogin'));

/** Around all pages: an address with login parameters logs the user in before its page opens. */
export function UrlLoginGate() {
  const place = useAddressPlace();
  useEmbedLayoutOptions();
  if (!hasUrlLoginParameters(place)) return <Outlet />;
  return (
    <Suspense fallback={<LoadingPage />}>
      <UrlLogin place={place} />
    </Suspense>
  );
}
