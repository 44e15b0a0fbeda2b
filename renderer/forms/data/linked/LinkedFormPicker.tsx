/*
 * Shows the record that a field refers to and lets the user choose another or clear it. The name
 * comes from the fields stored with the link, or from a lookup if the link lacks them. Choosing
 * happens in a dialog that keeps its own selection: only OK passes it on, where linkTo turns the
 * record into the stored value for onChange. A visitor with a public link gets the table only
 * after a trial request for the other form has succeeded.
 */
import { CloseCircleFilled, LinkOutlined } from '@ant-design/icons';
import { Button, Empty } from 'antd';
import { useContext, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormRecord } from '../../../contracts/form';
import { recordOf } from '../../../kernel/records';
import { getFormDataAPI, getFormDataDetailAPI } from '../../../services/form';
import { getShareUID } from '../../../shell/core/shareIdentity';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { SharedDataContext, SharedDataProvider } from '../../../shell/ui/organisation/SharedDataProvider';
import { displayValue } from '../../render/displayValue';
import type { WidgetProps } from '../../render/registry';
import { useLinkedFormRawSchema } from '../linkedForm';
import { RenderTable } from '../table/RenderTable';
import { useNames } from '../table/useNames';
import { linkedFormOf, linkedId, linkTo } from './linkedRecord';
import './linked.css';

/** Refers to a record of another form, which is chosen in that form's table. */
export default function LinkedFormPicker(props: WidgetProps) {
  const { value, onChange, readOnly, disabled, schema, placeholder, id } = props;
  const { t } = useTranslation('pages/formRecords');
  const linked = linkedFormOf(schema);
  // The dialog is mounted only while this is true, so each opening starts from the current value
  // and not from an abandoned selection.
  const [isOpen, setOpen] = useState(false);
  const shown = <LinkedName value={value} schema={schema} />;
  if (readOnly) return linkedId(value) ? shown : <>-</>;
  return (
    <div className="yqt-linked">
      <Button id={id} disabled={disabled || !linked.formId} icon={<LinkOutlined />} onClick={() => setOpen(true)}>
        {linkedId(value) ? shown : placeholder || t('linked.choose')}
      </Button>
      {linkedId(value) && !disabled && (
        <Button
          type="text"
          size="small"
          icon={<CloseCircleFilled />}
          aria-label={t('linked.clear')}
          onClick={() => onChange?.(undefined)}
        />
      )}
      {isOpen && (
        <PickerDialog
          {...props}
          onClose={() => setOpen(false)}
          onChoose={(record) => onChange?.(record && linkTo(record, linked))}
        />
      )}
    </div>
  );
}

/** The record by the fields that people know it by; links that hold nothing but an id are looked up. */
function LinkedName({ value, schema }: Pick<WidgetProps, 'value' | 'schema'>) {
  const { formId, displayField, displayFields } = linkedFormOf(schema);
  const names = useNames();
  const own = recordOf(value);
  const id = linkedId(value);
  // The link carries a copy of the display field, and then no record is requested.
  const isKnown = own[displayField] !== undefined;
  const record = useLoaded(id && formId && !isKnown ? id : undefined, (one) =>
    getFormDataDetailAPI(formId!, one, { skipErrorMessage: true }),
  );
  const { schema: form } = useLinkedFormRawSchema(formId);
  // Until the lookup answers, or if it fails, there is no data, and the id stands in for the name.
  const data = isKnown ? own : (record.value?.data ?? {});
  // The other form's schema turns what is stored into words, as "opt_1" into the label of that
  // option.
  const text = (key: string) => displayValue(form?.properties?.[key] ?? {}, data[key], names).text;
  const others = displayFields.filter((key) => key !== displayField).map(text);
  return (
    <span className="yqt-linked-name">
      {text(displayField) || id}
      <small>{others.filter(Boolean).join(' · ')}</small>
    </span>
  );
}

interface DialogProps extends WidgetProps {
  /**
   * Called once the dialog has finished closing, whether by OK or by cancel.
   */
  onClose(): void;
  /**
   * Gets undefined if nothing is selected at OK, which empties the field.
   */
  onChoose(record: FormRecord | undefined): void;
}

function PickerDialog({ value, schema, onClose, onChoose }: DialogProps) {
  const { t } = useTranslation('pages/formRecords');
  const { formId } = linkedFormOf(schema);
  const id = linkedId(value);
  // The current link is dressed up as a record so that the table can show it as selected. OK
  // without another choice sends it through linkTo again: the id 7 with the level "opt_1" keeps
  // both.
  const [selected, setSelected] = useState<FormRecord[]>(() =>
    id === undefined ? [] : [{ id, form_id: formId ?? '', data: recordOf(value), create_time: '', update_time: '' }],
  );
  // Apart from the picker's own state, so that the dialog can close visibly before afterClose lets
  // the picker unmount it.
  const [isOpen, setOpen] = useState(true);
  // A provider further up is used again; only without one does the dialog bring its own.
  const shared = useContext(SharedDataContext);
  // Who has a public link may see no other form. The table would tell him that his link is over.
  const isVisitor = getShareUID() !== '';
  // One record is enough to learn whether the form may be read. Everybody else passes undefined
  // and causes no request. A refusal appears in the dialog in place of the usual message.
  const seen = useLoaded(isVisitor ? formId : undefined, (one) =>
    getFormDataAPI(one, { p: 1, count: 1 }, { skipErrorMessage: true }),
  );
  const table = (
    <RenderTable
      form_id={formId}
      picker={{ mode: 'single', selected, onChange: setSelected }}
      style={{ height: 'min(560px, calc(100vh - 220px))' }}
    />
  );
  return (
    <BasicModal
      open={isOpen}
      title={t('linked.choose')}
      width="min(1000px, calc(100vw - 32px))"
      onOk={() => {
        onChoose(selected[0]);
        setOpen(false);
      }}
      onCancel={() => setOpen(false)}
      afterClose={onClose}
    >
      {seen.hasFailed && <Empty description={t('linked.notShared')} />}
      {(!isVisitor || seen.value) && (shared ? table : <SharedDataProvider>{table}</SharedDataProvider>)}
    </BasicModal>
  );
}
