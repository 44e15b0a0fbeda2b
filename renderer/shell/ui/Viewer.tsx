import { type ComponentType, Suspense, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { LoadingPage } from '../core/pages/LoadingPage';
import { PageBoundary } from '../core/pages/PageBoundary';
import { ResultPage } from '../core/pages/ResultPage';
import { type LoadViewer, type ViewedKind, type ViewerProps, viewerOf } from './viewers';

/** Shows a report of any kind. One of a kind that this client can't show yet says so. */
export function Viewer({ kind, ...props }: ViewerProps & { kind: ViewedKind }) {
  const load = viewerOf(kind);
  if (!load) return <NoViewer kind={kind} />;
  return (
    <PageBoundary key={`${kind} ${props.id}`}>
      <Suspense fallback={<LoadingPage />}>
        <LoadedViewer load={load} {...props} />
      </Suspense>
    </PageBoundary>
  );
}

/** By the function that loads them. */
const components = new Map<LoadViewer, ComponentType<ViewerProps>>();

/** Waits by itself for the code, which is mostly there: a suspended page would show its placeholder for at least 300 ms. */
function LoadedViewer({ load, ...props }: ViewerProps & { load: LoadViewer }) {
  const [Component, setComponent] = useState(() => components.get(load));
  const [failure, setFailure] = useState<{ error: unknown }>();
  useEffect(() => {
    load().then(
      (module) => {
        components.set(load, module.default);
        setComponent(() => module.default);
      },
      (error) => setFailure({ error }),
    );
  }, [load]);
  if (failure) throw failure.error;
  return Component ? <Component {...props} /> : <LoadingPage />;
}

export function NoViewer({ kind }: { kind: ViewedKind }) {
  const { t } = useTranslation('components/viewer');
  return <ResultPage status="info" title={t('meiyouchakanqi')} subTitle={t(`kinds.${kind}`)} showHome={false} />;
}
