import { Spin } from 'antd';
import { lazy, Suspense } from 'react';
import { registerSheetEditors, type SheetEditorProps } from '../editors';

const AddSheet = lazy(async () => ({ default: (await import('./AddSheet')).AddSheet }));

registerSheetEditors({
  sheet: (props: SheetEditorProps) => (
    <Suspense fallback={<Spin className="yqt-data-spin" />}>
      <AddSheet {...props} />
    </Suspense>
  ),
});
