/*
 * Renders the form items for what a task can draw on: skills, connectors, knowledge bases, sheets
 * and files. The enclosing antd form owns the values, as Form.Item hands its child value and
 * onChange. Files uploads what the user picks and reports each stored file through onChange, so a
 * batch fills the list step by step.
 */
import { PaperClipOutlined } from '@ant-design/icons';
import { Button, Form, Tag, Upload } from 'antd';
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { agentApi } from '../../services/agent';
import { quietAgentApi } from '../../services/agent/quietApi';
import type { Id } from '../../services/agent/request';
import { listText } from '../../shell/core/translations';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { useSingleRuns } from '../../shell/ui/hooks/useSingleRun';
import { ChoicesSelect } from '../parts/ChoicesSelect';
import { SheetsSelect } from '../parts/SheetsSelect';

/** What the agent has at hand in each run. */
export function ContextFields() {
  const { t } = useTranslation('pages/automation');
  return (
    <>
      <Form.Item name={['context', 'skill_ids']} label={t('fields.skills')}>
        <ChoicesSelect read={agentApi.getAvailableSkills} />
      </Form.Item>
      <Form.Item name="connectors" label={t('fields.connectors')}>
        <ChoicesSelect read={agentApi.getAvailableConnectors} />
      </Form.Item>
      <Form.Item name={['context', 'knowledge_base_ids']} label={t('fields.knowledge')}>
        <ChoicesSelect read={agentApi.getUsableKnowledgeBases} />
      </Form.Item>
      <Form.Item name={['context', 'datasheets']} label={t('fields.sheets')}>
        <SheetsSelect />
      </Form.Item>
      <Form.Item name={['context', 'files']} label={t('fields.files')}>
        <Files />
      </Form.Item>
    </>
  );
}

/**
 * The id is the one the server gave on upload, not that of the local file.
 */
interface TaskFile {
  id: Id;
  name: string;
}

function Files({ value = [], onChange }: { value?: TaskFile[]; onChange?(files: TaskFile[]): void }) {
  const { t } = useTranslation('pages/automation');
  const message = useMessage();
  const [uploading, run] = useSingleRuns();
  // A ref, because the next file in the loop needs the id before any render. It outlives a batch,
  // so files added later join the same conversation.
  const conversation = useRef<Id>(undefined);
  // A batch runs across renders. Reading the list from here keeps a tag closed during the upload
  // from coming back with the next file.
  const latest = useRef(value);
  latest.current = value;

  /** One after the other: the first begins the conversation that the others join. */
  async function uploadAll(files: readonly File[]): Promise<void> {
    // One refusal does not stop the rest: of three files with the second refused, two are added
    // and one message names the second.
    const failed: string[] = [];
    for (const file of files) {
      try {
        const stored = await quietAgentApi.uploadFile(file, conversation.current, { scope: 'automation' });
        conversation.current = stored.conversation_id ?? conversation.current;
        latest.current = [...latest.current, { id: stored.id, name: stored.original_name || stored.name }];
        onChange?.(latest.current);
      } catch {
        failed.push(file.name);
      }
    }
    if (failed.length) message.error(t('uploadFailed', { name: listText(failed) }));
  }
  return (
    <div className="yqt-task-files">
      {value.map((file) => (
        <Tag key={file.id} closable onClose={() => onChange?.(value.filter((one) => one !== file))}>
          {file.name}
        </Tag>
      ))}
      <Upload
        multiple
        showUploadList={false}
        beforeUpload={(file, all) => {
          // antd calls this once per picked file, with the whole list. Three files give three
          // calls, and the first starts the batch.
          if (file === all[0]) void run('', () => uploadAll(all));
          return false;
        }}
      >
        <Button icon={<PaperClipOutlined />} loading={uploading.size > 0}>
          {t('addFiles')}
        </Button>
      </Upload>
    </div>
  );
}
