/*
 * Registers how the other pages reach the editors: a sheet as a component that is loaded when it
 * is first shown, processing and visual sheets as addresses to go to.
 */
import { Spin } from 'antd';
import { lazy, Suspense } from 'react';
import { registerSheetEditors, type SheetEditorProps } from '../editors';

/**
 * `lazy` wants a default export, so the named one is wrapped.
 */
const AddSheet = lazy(async () => ({ default: (await import('./AddSheet')).AddSheet }));

const DATA_CENTRE = '/dataspace/data-center/enterprise-data';

registerSheetEditors({
  sheet: (props: SheetEditorProps) => (
    <Suspense fallback={<Spin className="yqt-data-spin" />}>
      <AddSheet {...props} />
    </Suspense>
  ),
  processing: (id) => `${DATA_CENTRE}/processing/${id}`,
  visual({ id, folder }) {
    if (id !== undefined) return `${DATA_CENTRE}/visual-data-table/${id}`;
    return `${DATA_CENTRE}/visual-data-table${folder === undefined ? '' : `?${new URLSearchParams({ folder: String(folder) })}`}`;
  },
});
