/*
 * Edits a text through `ReferenceText`, which reports changes straight to the form. When the
 * widget asks for `need_copy`, the same editor is put into a box that copies the stored value on a
 * click.
 */
import { CopyOutlined } from '@ant-design/icons';
import { Button, Tooltip } from 'antd';
import { useTranslation } from 'react-i18next';
import { copyText } from '../../../platform/clipboard';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { propsOf } from '../form/factory';
import type { FieldProps } from '../form/types';
import { ReferenceText } from '../references/ReferenceText';

/** A text that may refer to the outputs of earlier steps. */
export function TextField({ value, onChange, schema, disabled }: FieldProps) {
  // `rows` may come as text: "4" gives 4, while a missing, zero or non-numeric entry falls back to
  // one row.
  const { placeholder, rows } = propsOf(schema);
  const text = (
    <ReferenceText
      value={value}
      onChange={onChange}
      label={schema.label || schema.key}
      placeholder={placeholder ? String(placeholder) : undefined}
      rows={Number(rows) || 1}
      disabled={disabled}
    />
  );
  return schema.widget?.need_copy ? <CopiedText value={value}>{text}</CopiedText> : text;
}

/** A click anywhere on it copies the value. */
function CopiedText({ value, children }: { value: unknown; children: React.ReactNode }) {
  const { t } = useTranslation('pages/flowForm');
  const message = useMessage();
  // Failures end in a message here, so the click handler can drop the promise without an unhandled
  // rejection.
  async function copy() {
    try {
      await copyText(value);
      message.success(t('copied'));
    } catch {
      message.error(t('notCopied'));
    }
  }
  // The button has no handler of its own: its click bubbles up to this box. A second handler there
  // would copy twice.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: the button inside does the same
    <div className="yqt-flow-copied" onClick={() => void copy()}>
      {children}
      <Tooltip title={t('copy')}>
        <Button type="text" icon={<CopyOutlined />} aria-label={t('copy')} />
      </Tooltip>
    </div>
  );
}
