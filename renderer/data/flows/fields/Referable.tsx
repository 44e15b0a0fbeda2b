import { LinkOutlined } from '@ant-design/icons';
import { Button, Tooltip } from 'antd';
import dayjs from 'dayjs';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FieldSchema } from '../../../contracts/flow';
import { firstReference } from '../../../kernel/references/text';
import { useFieldHost } from '../form/FieldHost';
import { allowsReferences, getFieldType } from '../form/factory';
import type { FieldProps } from '../form/types';
import { ReferenceText } from '../references/ReferenceText';

/** What a date picker or a list could not show. */
function isNoFixedValue(schema: FieldSchema, value: unknown): boolean {
  if (typeof value !== 'string' || value === '') return false;
  return firstReference(value) !== undefined || (getFieldType(schema) === 'DateField' && !dayjs(value).isValid());
}

/** A date or a choice that is fixed, or comes from an earlier step. Each keeps its value while the other one shows. */
export function Referable({ children, ...props }: Omit<FieldProps, 'path'> & { children: ReactNode }) {
  const { value, onChange, schema, disabled } = props;
  const { t } = useTranslation('pages/flowForm');
  const { earlier } = useFieldHost();
  const isText = isNoFixedValue(schema, value);
  const [isWanted, setWanted] = useState(isText); // also while its text is being replaced by another
  const isReferring = isWanted || isText;
  const other = useRef<unknown>('');
  const box = useRef<HTMLDivElement>(null);
  const isAsked = useRef(false);
  useEffect(() => {
    if (isWanted && isAsked.current) box.current?.querySelector<HTMLElement>('[role="textbox"]')?.focus();
  }, [isWanted]);
  // Other fields follow from a driving one. A stored reference shows all the same.
  const isOffered = earlier.length > 0 && allowsReferences(schema) && !schema.alters_dynamic_fields;
  if (!isOffered && !isReferring) return children;

  function change() {
    isAsked.current = true;
    const hidden = other.current;
    other.current = value;
    setWanted(!isReferring);
    onChange(hidden);
  }
  const name = t(isReferring ? 'toFixed' : 'toReference');
  return (
    <div ref={box} className="yqt-flow-referable">
      <div>
        {isReferring ? (
          <ReferenceText {...{ value, onChange, disabled }} label={schema.label || schema.key} />
        ) : (
          children
        )}
      </div>
      <Tooltip title={name}>
        <Button
          type="text"
          icon={<LinkOutlined />}
          aria-label={name}
          aria-pressed={isReferring}
          disabled={disabled}
          onClick={change}
        />
      </Tooltip>
    </div>
  );
}
