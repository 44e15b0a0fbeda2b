/*
 * Shows one run in a drawer that a parent opens through its ref, not through props. Both ways of
 * opening end in `openFn`, which stores the record that RunDetail draws. RunDetail reports changes
 * by raising a flag, and closing hands the run to `callback` if that flag is up.
 */
import { Drawer } from 'antd';
import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DagRun } from '../../../../contracts/flowRun';
import { getFlowById } from '../../../../services/flow';
import { setLogUrl } from '../../../../shell/core/runLogs';
import { flowOf, getNodes, type RunRecord } from '../runs';
import { RunDetail } from './RunDetail';
import './detail.css';

type OpenedRun = Pick<DagRun, 'dag_id' | 'dag_run_id'> & { state?: string };

export interface DetailDrawerHandle {
  openFn(run: RunRecord): void;
  /** Reads the flow of a run first. Fails when that can't be read; the HTTP client has told the user why. */
  openRun(run: OpenedRun, label?: string): Promise<void>;
}

interface DetailDrawerProps {
  ref?: Ref<DetailDrawerHandle>;
  /** Called when the drawer closes after something was changed in it. */
  callback?(run: RunRecord): void;
}

/** One run over the whole width of the window. */
export function DetailDrawer({ ref, callback }: DetailDrawerProps) {
  const { t } = useTranslation('pages/flows');
  const [run, setRun] = useState<RunRecord>();
  const [isOpen, setOpen] = useState(false);
  // A ref, since nothing drawn depends on it; `openFn` lowers it again so that a change in one run
  // isn't reported for the next.
  const isChanged = useRef(false);

  useImperativeHandle(ref, () => {
    function openFn(opened: RunRecord) {
      isChanged.current = false;
      setRun(opened);
      setOpen(true);
    }
    return {
      openFn,
      async openRun({ dag_id, dag_run_id, state }, label) {
        // The steps' names and numbers come from the flow, so it has to be there before the drawer
        // opens. If this rejects, the drawer stays as it was and the caller gets the rejection.
        const flow = await getFlowById(flowOf(dag_id));
        setLogUrl(location.hash.slice(1));
        openFn({ dag_id, dag_run_id, state, label: label ?? flow.label, nodeList: getNodes(flow) });
      },
    };
  });

  function close() {
    setOpen(false);
    // Without a change the parent hears nothing and needn't load its list again.
    if (isChanged.current && run) callback?.(run);
  }
  return (
    <Drawer
      open={isOpen}
      size="100%"
      destroyOnHidden
      closable={false}
      onClose={close}
      className="yqt-run-drawer"
      aria-label={t('run.title')}
    >
      {run && (
        <RunDetail
          run={run}
          onChange={() => {
            isChanged.current = true;
          }}
        />
      )}
      <button type="button" className="yqt-run-close" aria-label={t('common:guanbi')} onClick={close}>
        ✖
      </button>
    </Drawer>
  );
}
