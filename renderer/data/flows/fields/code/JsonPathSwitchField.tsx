/*
 * Switches one field between a JSON editor and a reference to an earlier step. The form holds the
 * text of the visible mode; the hidden one waits in a ref and is lost when the field unmounts.
 */
import { Switch, Tooltip } from 'antd';
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { soleReference } from '../../../../kernel/references/text';
import type { FieldProps } from '../../form/types';
import { ReferenceText } from '../../references/ReferenceText';
import { CodeField } from './CodeField';

type Mode = 'json' | 'path';

/** JSON text, or a value of an earlier step as it is. Each mode keeps its text while the other one shows. */
export function JsonPathSwitchField(props: FieldProps) {
  const { value, onChange, schema, disabled } = props;
  const { t } = useTranslation('pages/flowForm');
  // Read once on mount: a value that is one reference and nothing else starts as a path,
  // everything else as JSON. Later changes of the value don't switch the mode.
  const [mode, setMode] = useState<Mode>(() => (soleReference(value) === undefined ? 'json' : 'path'));
  const other = useRef<unknown>('');
  function change(isJson: boolean) {
    // The hidden text must be taken out before the ref is overwritten. With {"a":1} showing, the
    // first switch stores it and hands the form an empty string; switching back brings {"a":1}
    // into the form again.
    const hidden = other.current;
    other.current = value;
    setMode(isJson ? 'json' : 'path');
    onChange(hidden);
  }
  return (
    <div>
      <div className="yqt-flow-mode">
        <Tooltip title={t(mode === 'json' ? 'toCombination' : 'toElement')}>
          <Switch
            size="small"
            aria-label={t(mode === 'json' ? 'toCombination' : 'toElement')}
            checked={mode === 'json'}
            disabled={disabled}
            onChange={change}
          />
        </Tooltip>
      </div>
      {mode === 'json' ? (
        <CodeField {...props} />
      ) : (
        <ReferenceText {...{ value, onChange, disabled }} label={schema.label || schema.key} />
      )}
    </div>
  );
}
