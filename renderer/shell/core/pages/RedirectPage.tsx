import { Navigate } from 'react-router';
import { LoadingPage } from './LoadingPage';

/** Leads on to another page, and stands in for it until it can show. */
export function RedirectPage({ to }: { to: string }) {
  return (
    <>
      <Navigate to={to} replace />
      <LoadingPage />
    </>
  );
}
