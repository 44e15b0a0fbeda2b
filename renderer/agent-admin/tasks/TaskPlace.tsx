import { Alert, Button, Form, Segmented, Select } from 'antd';
import { useTranslation } from 'react-i18next';
import type { AutomationTaskRecord } from '../../services/agent/automation';
import { StatusTag } from '../../shell/ui/list/StatusTag';
import { FolderSelect } from './FolderSelect';
import { ACCESS_MODES, type TaskForm } from './task';

interface TaskPlaceProps {
  /** As it is stored; absent for a new one. */
  task?: AutomationTaskRecord;
  /** This computer; empty while it is not known. */
  deviceId: string;
  /** The user's choice of a folder; undefined leaves the present one. */
  folder: string | undefined;
  onFolder(path: string): void;
  /** Told of what the form itself doesn't notice. */
  onChange(): void;
}

/** Where it runs: on the server, or in a folder of a computer, and what it may do there. */
export function TaskPlace({ task, deviceId, folder, onFolder, onChange }: TaskPlaceProps) {
  const { t } = useTranslation('pages/automation');
  const form = Form.useFormInstance<TaskForm>();
  const target = Form.useWatch('execution_target', form);
  const access = Form.useWatch('access_mode', form);
  const device = Form.useWatch('device_id', { form, preserve: true });
  const isClient = target === 'client';
  const isElsewhere = isClient && Boolean(device && deviceId) && device !== deviceId;
  return (
    <>
      <Form.Item name="execution_target" label={t('fields.target')} extra={isClient && t('clientHint')}>
        <Segmented
          options={(['client', 'server'] as const).map((value) => ({ value, label: t(`targets.${value}`) }))}
        />
      </Form.Item>
      {isElsewhere && (
        <Alert
          type="info"
          showIcon
          className="yqt-task-error"
          title={t('runsElsewhere', { name: task?.device_name || t('otherComputer') })}
          action={
            <Button
              size="small"
              onClick={() => {
                form.setFieldValue('device_id', deviceId);
                onChange();
              }}
            >
              {t('moveHere')}
            </Button>
          }
        />
      )}
      {isClient && (
        <div className="yqt-admin-columns">
          {!isElsewhere && (
            <Form.Item label={t('fields.folder')}>
              <FolderSelect
                taskId={task?.id}
                value={folder}
                onChange={(path) => {
                  onFolder(path);
                  onChange();
                }}
              />
            </Form.Item>
          )}
          <Form.Item
            name="access_mode"
            label={t('fields.access')}
            extra={access === 'full' && <StatusTag type="warning">{t('fullAccess')}</StatusTag>}
          >
            <Select options={ACCESS_MODES.map((value) => ({ value, label: t(`accessModes.${value}`) }))} />
          </Form.Item>
        </div>
      )}
    </>
  );
}
