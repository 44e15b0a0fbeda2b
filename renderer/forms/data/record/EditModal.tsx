/*
 * Fills a form from the opened record or from initial values, lays work left over from an ended
 * login on top, and closes only after a save succeeded or the user chose to leave. What to edit
 * comes from the table's store and is fixed at the first render. From there the values go into the
 * form, through useRecordSubmit to the server, and a refresh brings the result into the list.
 * Closing has two steps: `isOpen` turns false first, and afterClose then tells the table that the
 * editor is done.
 */
import { Alert } from 'antd';
import mapValues from 'lodash/mapValues';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Json } from '../../../contracts/widget';
import { dropLeftWork, leaveOnExpiry, readLeftWork } from '../../../shell/core/leftWork';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import { HeldFields } from '../../../shell/ui/saving/HeldFields';
import { AdaptiveFormRender } from '../../mobile';
import { useFormInstance } from '../../render/formInstance';
import { useFormPlatform } from '../../render/useFormPlatform';
import type { useItemPermission } from '../itemPermission';
import { storedValues } from '../model/fields';
import { changedValues, lockFields, pickSchemaValues } from '../model/values';
import { useRecordsTable, useTable } from '../table/RecordsTable';
import type { RenderTableProps } from '../table/RenderTable';
import { useNames } from '../table/useNames';
import { leftRecord } from './leftRecord';
import { useRecordForm } from './useRecordForm';
import { useRecordSubmit } from './useRecordSubmit';

export interface EditModalProps extends Pick<RenderTableProps, 'createInitialValues' | 'createLockedFields'> {
  can: ReturnType<typeof useItemPermission>['can'];
}

const WIDTH = 'min(960px, calc(100vw - 32px))';

/** Enters a record or changes one. It stays open with all that was typed until the server has it. */
export function EditModal({ createInitialValues, createLockedFields }: EditModalProps) {
  const { t } = useTranslation(['pages/formRecords', 'common']);
  const message = useMessage();
  const table = useRecordsTable();
  const schema = useTable((state) => state.schema)!;
  // What was opened: the table may read its page again meanwhile.
  const [{ record }] = useState(() => table.store.getState().editing!);
  const [isOpen, setOpen] = useState(true);
  const { formId = '' } = table;
  const place = leftRecord(formId, record?.id);
  /** What was typed here when the last login ended, and what the record had there. */
  const [left] = useState(() => readLeftWork(place) as { values: Json; before: Json } | undefined);
  const begun = left?.values;
  const [isChanged, setChanged] = useState(begun !== undefined);
  const { leave, release } = useUnsavedChanges(isChanged);
  const { locale } = useNames();
  const globalProps = useRecordForm(record);
  const form = useFormInstance();
  // Locked fields apply to a new record only; an existing one is shown with the schema as it is.
  const shown = useMemo(
    () => (record ? schema : lockFields(schema, createLockedFields)),
    [record, schema, createLockedFields],
  );
  // Used as a one-time step of the first render, so the values are in place before the form below
  // is drawn. `begun` is spread last to win over what is stored.
  useState(() => {
    if (record) form.setValues({ ...pickSchemaValues(schema, record), ...begun });
    else form.setValues({ ...createInitialValues, ...begun }, { isNew: true });
  });
  // The earlier values go over the loaded ones, so that a colleague's change made in between is
  // still noticed. If price was 2 when the user typed 5 and the server now has 7, the base is 2,
  // and both sides count as having changed it.
  const known = useMemo(() => record && { ...record, data: { ...record.data, ...left?.before } }, [record, left]);
  // A ref beside `isChanged`, because the expiry callback is made once per place and would go on
  // seeing the state of that render.
  const typed = useRef(begun !== undefined);
  useEffect(() => {
    dropLeftWork(place);
    return leaveOnExpiry(place, () => {
      if (!typed.current) return undefined;
      const values = storedValues(form.getFieldsValue(true), schema);
      if (!record) return { values, before: {} };
      const change = changedValues(pickSchemaValues(schema, record), values);
      // Taken from `known` and not from `record`, so a second expiry still keeps the values from
      // before the first. A field without a value is kept as null.
      return { values: change, before: mapValues(change, (_value, key) => known?.data[key] ?? null) };
    });
  }, [place]);
  const { isSaving, submit, beforeFinish } = useRecordSubmit({ form, formId, schema, shown, record: known });
  const close = () => {
    release();
    setOpen(false);
  };

  // On failure it returns early, and the dialog stays open with its input. Closing comes before
  // the refresh, so the dialog doesn't wait for the list.
  async function save(): Promise<void> {
    if (!(await submit())) return;
    message.success(t('common:baocunchenggong'));
    close();
    await table.refresh();
  }

  return (
    <BasicModal
      open={isOpen}
      title={t(record ? 'common:bianji' : 'common:xinzeng')}
      width={WIDTH}
      okText={t('common:baocun')}
      className="yqt-record-modal"
      onOk={save}
      holdsFields={false}
      onCancel={() => void leave(close)}
      afterClose={table.closeEditor}
    >
      {begun && <Alert type="info" showIcon closable title={t('leftRecord')} />}
      <FormArea isBusy={isSaving}>
        <AdaptiveFormRender
          {...{ form, locale, globalProps }}
          schema={shown}
          watch={{
            '#': () => {
              typed.current = true;
              setChanged(true);
            },
          }}
          beforeFinish={beforeFinish}
        />
      </FormArea>
    </BasicModal>
  );
}

/** Whoever enters many records types at once. On a phone the keyboard would cover the form. */
function FormArea({ isBusy, children }: { isBusy: boolean; children: ReactNode }) {
  const area = useRef<HTMLDivElement>(null);
  const isPhone = useFormPlatform({}) === 'mobile';
  useEffect(() => {
    // Disabled and file inputs are passed over. The empty dependency list makes this happen once,
    // so later renders don't pull the focus away from where the user is typing.
    if (!isPhone) area.current?.querySelector<HTMLElement>('input:enabled:not([type=file]), textarea:enabled')?.focus();
  }, []);
  return (
    <div ref={area}>
      <HeldFields isHeld={isBusy}>{children}</HeldFields>
    </div>
  );
}
