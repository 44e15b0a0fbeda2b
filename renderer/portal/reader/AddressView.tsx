import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import type { Id } from '../../contracts/widget';
import type { ReportRecord } from '../../services/bi';
import { Viewer } from '../../shell/ui/Viewer';
import type { ViewerHandle } from '../../shell/ui/viewers';
import { previewOf } from '../viewers/LinkTarget';
import { ReportView } from '../viewers/ReportView';
import { OutsidePage } from './outside/OutsidePage';

interface AddressViewProps {
  address: string;
  title: string;
  /** Hears what the report behind the address is called. */
  onName?(name: string): void;
  /** Lies over a report in place of its own. */
  watermark?: Id;
  ref?: Ref<ViewerHandle>;
}

/** What a link of a report leads to: reports and forms stand here like any other, pages of others in a frame. */
export function AddressView({ address, title, onName, watermark, ref }: AddressViewProps) {
  const view = useRef<ViewerHandle>(null);
  const [revision, setRevision] = useState(0);
  useImperativeHandle(ref, () => ({
    async refresh() {
      if ((await view.current?.mayBeginAnew?.()) === false) return;
      setRevision((last) => last + 1);
      view.current?.refresh();
    },
  }));
  const preview = previewOf(address);
  if (!preview) return <OutsidePage ref={view} address={address} title={title} />;
  const { kind, id, query } = preview;
  if (kind === 'form') return <Viewer kind="form" id={id} query={query} />;
  const onRead = ({ name }: ReportRecord) => onName?.(name);
  return <ReportView ref={view} {...{ id, query, revision, watermark, onRead }} />;
}
