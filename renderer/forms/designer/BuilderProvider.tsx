import { type ReactNode, useEffect, useState } from 'react';
import { BuilderContext, createDesignerStore, type DesignerStart } from './store';

/** Holds the store of one designer. Of its properties only `locale` and `formId` are followed later. */
export function BuilderProvider({ children, ...start }: DesignerStart & { children: ReactNode }) {
  const [store] = useState(() => createDesignerStore(start));
  const { locale, formId } = start;
  useEffect(() => {
    store.setState({ ...(locale && { locale }), ...(formId !== undefined && { formId }) });
  }, [store, locale, formId]);
  return <BuilderContext value={store}>{children}</BuilderContext>;
}
