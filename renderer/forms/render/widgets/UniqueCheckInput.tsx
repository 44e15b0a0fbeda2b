/*
 * Shows a text input with a button that opens a dialog for checking the text against other
 * records. `duplicateCheckOf` gathers from the page's `globalProps` which dialog to show and what
 * to tell it. The dialog starts from the present text, and what it confirms goes back through
 * `onChange`.
 */
import { FileSearchOutlined } from '@ant-design/icons';
import { Input } from 'antd';
import { type ComponentType, isValidElement, type ReactNode, useState } from 'react';
import { recordOf } from '../../../kernel/records';
import { useFormText } from '../context';
import { type FieldAddons, registerWidget, type WidgetProps } from '../registry';
import { controlProps } from './controlProps';
import { DuplicateCheckDialog, type DuplicateCheckProps } from './DuplicateCheckDialog';
import { ReadOnlyValue } from './ReadOnlyValue';

/** What the page has handed over for the check; the spelling of the server wins. */
export function duplicateCheckOf({ globalProps, dataPath }: FieldAddons, { $id, title }: WidgetProps['schema']) {
  const { uniqueCheckLocale, checkDuplicateAPI, rootSchema, UniqueCheckModal } = globalProps;
  // The field's key is the last part of its path: 'a.b' gives 'b', and an empty path falls back to
  // `$id`. The ids are chosen by `??`, so an empty `form_id` still goes before `formId`.
  // `checkApi` may stay undefined, in which case `DuplicateCheckDialog` uses its default.
  return {
    Dialog: (typeof UniqueCheckModal === 'function' ? UniqueCheckModal : DuplicateCheckDialog) as ComponentType<
      DuplicateCheckProps & { initialValue?: string }
    >,
    given: {
      field: dataPath.split('.').at(-1) || String($id ?? ''),
      fieldTitle: title,
      formId: (globalProps.form_id ?? globalProps.formId ?? '') as string,
      excludeId: (globalProps.exclude_id ?? globalProps.excludeId) as string | undefined,
      shareUid: globalProps.share_uid as string | undefined,
      rootSchema,
      checkApi: checkDuplicateAPI as DuplicateCheckProps['checkApi'],
      locale: recordOf(uniqueCheckLocale) as Record<string, string>,
    },
  };
}

/** A text that no other record should have: its icon shows which ones do. */
function UniqueCheckInput({ value, onChange, suffix, ...props }: WidgetProps<string> & { suffix?: ReactNode }) {
  // The dialog is mounted only while this is true, so each opening starts afresh from the present
  // value.
  const [isOpen, setOpen] = useState(false);
  const { Dialog, given } = duplicateCheckOf(props.addons, props.schema);
  const t = useFormText();
  const title = given.locale.unique_check ?? t('unique_check');
  // React throws when it is given a plain object to draw, so any suffix but a string or an element
  // is dropped.
  const own = typeof suffix === 'string' || isValidElement(suffix) ? suffix : undefined;
  return (
    <>
      <Input
        {...controlProps('input', props)}
        value={value}
        onChange={({ target }) => onChange?.(target.value)}
        suffix={
          <span className="fr-unique-suffix">
            {own}
            <button
              type="button"
              title={title}
              aria-label={title}
              onClick={(event) => {
                // Keeps the click from handlers further out, which would otherwise take it as a
                // click on the field.
                event.stopPropagation();
                setOpen(true);
              }}
            >
              <FileSearchOutlined />
            </button>
          </span>
        }
      />
      {isOpen && (
        <Dialog
          open
          {...given}
          initialValue={value}
          onClose={() => setOpen(false)}
          onConfirm={(text) => {
            // An empty string is stored and so clears the field; null and undefined leave it
            // alone. The parameter is unknown, so other values are made text.
            if (text !== null && text !== undefined) onChange?.(String(text));
          }}
        />
      )}
    </>
  );
}

registerWidget({ widget: 'uniqueCheckInput', component: UniqueCheckInput, readOnlyComponent: ReadOnlyValue });
