/*
 * Edits the credentials that a user names, a row for each. Definitions are an ordered list and
 * values a record under the trimmed key; each edit builds a new pair of both and hands it to
 * onChange. Only the identity of the rows and a key that is still being typed are kept here.
 * Managed fields are hidden but hold their place in the list, so a row is addressed by its place
 * among all fields.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Checkbox, Input, Tooltip } from 'antd';
import { useContext, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { type CredentialField, type Credentials, removeField, updateField } from './credentials';
import { SecretInput, StoredSecrets } from './SecretInput';

interface CredentialParameterEditorProps {
  credentials: Credentials;
  /** Keys that the way of authentication brings with it; they have fields of their own. */
  managed: readonly string[];
  onChange(credentials: Credentials): void;
}

/**
 * secret and type belong together: the checkbox in the row changes both at once, between password
 * and text.
 */
const NEW_FIELD: CredentialField = { key: '', label: '', type: 'password', required: false, secret: true };

/** The credentials that the user names: scripts and templates refer to them by their key. */
export function CredentialParameterEditor({ credentials, managed, onChange }: CredentialParameterEditorProps) {
  const { t } = useTranslation('pages/externalConnections');
  const masked = useContext(StoredSecrets);
  const { fields, values } = credentials;
  // Counts the hidden fields as well, so that place means the same here as in the list.
  const keys = useRowKeys(fields.length);
  // The place is noted before filtering: with a managed field first, the first visible row has
  // place 1, and edits reach the right field.
  const rows = fields.map((field, place) => ({ field, place })).filter(({ field }) => !managed.includes(field.key));

  return (
    <div className="yqt-connection-rows">
      {rows.map(({ field, place }) => {
        const { key, label, secret, required } = field;
        // When the key changes, the label follows as long as it is empty or equal to the old key.
        // Renaming "token" labelled "token" changes both; a label of the user's own stays.
        const change = (next: Partial<CredentialField>) => onChange(updateField(credentials, place, next, masked));
        // Trimmed as in every lookup of the value, so spaces around a key don't separate it from
        // its value.
        const setValue = (value: unknown) => onChange({ fields, values: { ...values, [key.trim()]: value } });
        const valueText = t('credentials.value');
        return (
          <div key={keys.of(place)}>
            <KeyInput
              value={key}
              taken={fields.filter((other) => other !== field).map((other) => other.key.trim())}
              onChange={(value) => change({ key: value, label: (label || key) === key ? value : label })}
            />
            {secret ? (
              <SecretInput name={key.trim()} value={values[key.trim()]} onChange={setValue} label={valueText} />
            ) : (
              <Input
                value={String(values[key.trim()] ?? '')}
                placeholder={valueText}
                aria-label={valueText}
                disabled={!key.trim()}
                onChange={({ target }) => setValue(target.value)}
              />
            )}
            <Checkbox
              checked={secret}
              onChange={({ target }) => change({ secret: target.checked, type: target.checked ? 'password' : 'text' })}
            >
              {t('credentials.secret')}
            </Checkbox>
            <Checkbox checked={required} onChange={({ target }) => change({ required: target.checked })}>
              {t('credentials.required')}
            </Checkbox>
            <Button
              type="text"
              icon={<DeleteOutlined />}
              aria-label={t('actions.removeRow')}
              onClick={() => {
                // Has to happen before the list shrinks. With keys 1, 2, 3 and the first row
                // removed, 2 and 3 stay with their rows; otherwise the last number would be cut
                // and each input would pass to the neighbouring row.
                keys.remove(place);
                onChange(removeField(credentials, place));
              }}
            />
          </div>
        );
      })}
      <Button
        type="dashed"
        icon={<PlusOutlined />}
        onClick={() => onChange({ fields: [...fields, NEW_FIELD], values })}
      >
        {t('credentials.add')}
      </Button>
    </div>
  );
}

interface KeyInputProps {
  value: string;
  /** The keys of the other rows. */
  taken: readonly string[];
  onChange(key: string): void;
}

/** A key counts once it is whole: on its way to "secret_2" it would take over what belongs to "secret". */
function KeyInput({ value, taken, onChange }: KeyInputProps) {
  const { t } = useTranslation('pages/externalConnections');
  const message = useMessage();
  // Undefined while nobody is typing, and then the key from the list shows.
  const [typed, setTyped] = useState<string>();
  const shown = typed ?? value;
  // An empty key is not refused, so several unfinished rows can stand side by side.
  const isTaken = typed !== undefined && typed.trim() !== '' && taken.includes(typed.trim());
  // Enter is usually followed by a blur. The second call finds nothing typed and a key equal to
  // the value, and does nothing.
  const take = () => {
    setTyped(undefined); // a key that is refused gives way to the one that holds
    if (isTaken) message.warning(t('credentials.keyTaken'));
    else if (shown !== value) onChange(shown);
  };
  return (
    <Tooltip title={isTaken ? t('credentials.keyTaken') : ''}>
      <Input
        value={shown}
        status={isTaken ? 'error' : undefined}
        placeholder={t('credentials.key')}
        aria-label={t('credentials.key')}
        onChange={({ target }) => setTyped(target.value)}
        onBlur={take}
        onPressEnter={take}
      />
    </Tooltip>
  );
}

/** Rows keep their inputs while one of them goes; their own keys are what the user edits. */
function useRowKeys(count: number) {
  // Held in a ref because it changes during rendering and must not cause another one. Numbers only
  // go up, so a removed row's number is not given out again.
  const state = useRef({ keys: [] as number[], last: 0 });
  const { keys } = state.current;
  while (keys.length < count) {
    state.current.last += 1;
    keys.push(state.current.last);
  }
  // Cuts the surplus when the list became shorter by another way than the delete button, such as a
  // change of mode.
  keys.length = count;
  return { of: (place: number) => keys[place], remove: (place: number) => void keys.splice(place, 1) };
}
