import { Alert, Button } from 'antd';
import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FieldSchema } from '../../../contracts/flow';
import type { Id } from '../../../contracts/widget';
import { flowManualRunAPI } from '../../../services/flow';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { NodeForm } from '../form/NodeForm';
import type { NodeFormHandle } from '../form/types';
import { DetailDrawer, type DetailDrawerHandle } from './detail/DetailDrawer';

interface Start {
  fields: FieldSchema[];
  /** Empty when there is nothing to run. */
  flowId: Id;
  /** Of a scene's flows one is run: this tells which. */
  name?: string;
  /** How many of its steps hold changes that the server doesn't have. */
  unsaved?: number;
}

export interface ManualRunHandle {
  openFn(start: Start): void;
}

/** Asks for what a flow wants to know, and starts it. The message then leads to the run. */
export function ManualRun({ ref }: { ref?: Ref<ManualRunHandle> }) {
  const { t } = useTranslation('pages/flows');
  const message = useMessage();
  const form = useRef<NodeFormHandle>(null);
  const detail = useRef<DetailDrawerHandle>(null);
  const [start, setStart] = useState<Start>();
  const [isOpen, setOpen] = useState(false);
  useImperativeHandle(ref, () => ({
    openFn(opened) {
      setStart(opened);
      setOpen(true);
    },
  }));

  async function run() {
    const filled = await form.current?.validate();
    if (!filled || !start) return;
    if (start.flowId === '') return void message.warning(t('nothingToRun'));
    try {
      const started = await flowManualRunAPI({ flowId: start.flowId, data: filled.params });
      setOpen(false);
      const key = `run ${started.dag_run_id}`;
      message.success({
        key,
        duration: 8,
        content: (
          <>
            {t('runStarted')}
            <Button
              type="link"
              size="small"
              onClick={() => {
                message.destroy(key);
                void detail.current?.openRun(started).catch(() => {});
              }}
            >
              {t('showRun')}
            </Button>
          </>
        ),
      });
    } catch {
      // the HTTP client has told the user why; what was typed stays
    }
  }
  return (
    <>
      <BasicModal
        open={isOpen}
        title={[t('manualRun'), start?.name].filter(Boolean).join(' · ')}
        okText={t('startRun')}
        onOk={run}
        onCancel={() => setOpen(false)}
      >
        {Boolean(start?.unsaved) && (
          <Alert type="warning" showIcon title={t('runWithoutUnsaved', { count: start?.unsaved })} />
        )}
        {start && <NodeForm ref={form} nodeId={0} fields={start.fields} dynamicFields={[]} />}
      </BasicModal>
      <DetailDrawer ref={detail} />
    </>
  );
}
