import { type ComponentType, lazy, Suspense, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { LoadingPage } from '../core/pages/LoadingPage';
import { PageBoundary } from '../core/pages/PageBoundary';
import { ResultPage } from '../core/pages/ResultPage';
import { type ViewedKind, type ViewerProps, viewerOf } from './viewers';

/** By the function that loads them. */
const components = new Map<object, ComponentType<ViewerProps>>();

/** Shows a report of any kind. One of a kind that this client can't show yet says so. */
export function Viewer({ kind, ...props }: ViewerProps & { kind: ViewedKind }) {
  const [, setAttempt] = useState(0);
  const load = viewerOf(kind);
  if (!load) return <NoViewer kind={kind} />;
  const Component = components.get(load) ?? lazy(load);
  components.set(load, Component);
  const renew = () => {
    components.delete(load); // the old one remembers its failure
    setAttempt((attempt) => attempt + 1);
  };
  return (
    <PageBoundary key={`${kind} ${props.id}`} onRetry={renew}>
      <Suspense fallback={<LoadingPage />}>
        <Component {...props} />
      </Suspense>
    </PageBoundary>
  );
}

export function NoViewer({ kind }: { kind: ViewedKind }) {
  const { t } = useTranslation('components/viewer');
  return <ResultPage status="info" title={t('meiyouchakanqi')} subTitle={t(`kinds.${kind}`)} showHome={false} />;
}
