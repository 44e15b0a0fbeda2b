/*
 * Reads the sheet by its id, puts the values of `query` in place of the parameters' defaults and
 * shows the preview, or a spinner or an offer to retry until there is a sheet.
 */
import { Spin } from 'antd';
import { useImperativeHandle, useState } from 'react';
import { getColmunById } from '../../../services/datasheet';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import type { ViewerProps } from '../../../shell/ui/viewers';
import { SheetPreview } from './SheetPreview';
import { UnreadSheet } from './UnreadSheet';

/** Shows a data sheet wherever published things are viewed. */
export default function SheetViewer({ id, query = {}, ref }: ViewerProps) {
  const { value: sheet, hasFailed, reload } = useLoaded(id, getColmunById);
  // Serves as the preview's key, so a refresh mounts it anew besides reading the record again.
  const [turn, setTurn] = useState(0);
  useImperativeHandle(ref, () => ({
    refresh() {
      setTurn((count) => count + 1);
      void reload();
    },
  }));
  if (hasFailed) return <UnreadSheet onRetry={reload} />;
  if (!sheet) return <Spin className="yqt-data-spin" />;
  // Only a name missing from `query` keeps its default; an empty text replaces it.
  const params = sheet.params?.map((param) => ({ ...param, default: query[param.name] ?? param.default }));
  return <SheetPreview key={turn} sheet={{ ...sheet, params }} />;
}
