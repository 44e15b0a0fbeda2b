/*
 * Hides a form of child fields behind a button and shows beside it how many of them are filled in.
 * There is no draft: the rows in the dialog work on the field's own path, so closing it, in
 * whichever way, keeps what was entered. Through a context the dialog also tells the fields inside
 * which action source the schema names.
 */
import { SettingOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../../contracts/widget';
import { isRecord } from '../../../../kernel/records';
import { BasicModal } from '../../../../shell/ui/dialog/BasicModal';
import { FieldRows } from '../../form/FieldRows';
import { getFieldType, propsOf } from '../../form/factory';
import { filterEmpty } from '../../form/prune';
import type { FieldProps } from '../../form/types';
import { ActionSourceContext } from '../choice/useChoices';
import { useRevealed } from './reveal';

/** Settings that few people need: a button opens the form of the field's children. What is entered counts at once. */
export function FormButton({ value, schema, path }: FieldProps) {
  const { t } = useTranslation('pages/flowForm');
  const [isOpen, setOpen] = useState(false);
  // A second way in besides the button: the dialog can be opened from elsewhere by revealing this
  // path.
  useRevealed(path, () => setOpen(true));
  const children = schema.children ?? [];
  // Counts the keys at the top level that filterEmpty leaves, so a child object with several
  // values inside adds one.
  const count = isRecord(value) ? Object.keys(filterEmpty(value, children)).length : 0;
  const close = () => setOpen(false);
  // With one of the three missing the context gets undefined, not half a source. The memo keeps
  // the object the same between renders, so that readers of the context aren't drawn again for
  // nothing.
  const source = useMemo(() => {
    const { api, action, auth } = propsOf(schema);
    return api && action && auth ? { api: String(api), action: String(action), auth: auth as Id } : undefined;
  }, [schema]);
  return (
    <div className="yqt-flow-summary">
      <span className={count ? '' : 'yqt-flow-nothing'}>{count ? t('filledIn', { count }) : t('nothingYet')}</span>
      <Button size="small" icon={<SettingOutlined />} onClick={() => setOpen(true)}>
        {String(
          propsOf(schema).button_label ?? t(getFieldType(schema) === 'WriteConfigurationField' ? 'rules' : 'settings'),
        )}
      </Button>
      <BasicModal
        open={isOpen}
        title={schema.label || schema.key}
        width={760}
        onCancel={close}
        footer={
          <Button type="primary" onClick={close}>
            {t('done')}
          </Button>
        }
      >
        <ActionSourceContext value={source}>
          <FieldRows fields={children} path={path} isInside />
        </ActionSourceContext>
      </BasicModal>
    </div>
  );
}
