/*
 * Shows a list as a grid with one row for each element, which is either an object with fields or
 * one text. Values are read and written by path in the form's state, not through props:
 * useFieldValue feeds the rows, and the cells set either one element or the whole list. An object
 * is shown as a summary and opens in the drawer that the PartDrawer context offers, while a text
 * is edited in its cell. Unchanged rows keep their identity between values, and the columns read
 * the current list only when a button is pressed.
 */
import { Button, Radio } from 'antd';
import { useContext, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { deepCopy, isRecord } from '../../../../kernel/records';
import { pathKeys } from '../../../../kernel/references/path';
import { parseText } from '../../../../kernel/references/text';
import { showConfirm } from '../../../../shell/ui/dialog/showConfirm';
import { DataGrid } from '../../../../shell/ui/table/DataGrid';
import type { GridColumn } from '../../../../shell/ui/table/gridColumns';
import { useFieldHost, useFieldValue, useFormContext } from '../../form/FieldHost';
import { getFormFatory } from '../../form/factory';
import { referenceLabel, stepOf } from '../../references/label';
import { ReferenceText } from '../../references/ReferenceText';
import type { Part } from './parts';
import { PartDrawer } from './reveal';

interface ElementRow {
  place: number;
  element: unknown;
}

/** The elements of a list: each an object with fields, or one text in its place. Only those in view are drawn. */
export function ElementList({ part: { path, fields } }: { part: Part }) {
  const { t } = useTranslation('pages/flowForm');
  const { state, isDisabled } = useFormContext();
  const open = useContext(PartDrawer);
  const value = useFieldValue(path);
  // Holds the rows of the last value, so that the next one can take over those whose element is
  // the same.
  const drawn = useRef<ElementRow[]>([]);
  const rows = useMemo(() => {
    const elements = Array.isArray(value) ? value : [];
    // A row that is the same one as before isn't drawn anew.
    drawn.current = elements.map((element, place) => {
      // While map runs, drawn.current is still the previous array. If ['a', 'b', 'c'] becomes
      // ['a', 'x', 'c'], rows 0 and 2 are reused and only row 1 is new. If 'a' is deleted instead,
      // the others move to another place and get new rows.
      const row = drawn.current[place];
      return row && row.element === element ? row : { place, element };
    });
    return drawn.current;
  }, [value]);

  const columns = useMemo<GridColumn<ElementRow>[]>(() => {
    // The value isn't among the dependencies of the columns, so they aren't rebuilt while someone
    // types. A list captured here would therefore be out of date; this reads it from the state at
    // the moment of the click.
    const list = () => {
      const known = state.get(path);
      return Array.isArray(known) ? known : [];
    };
    const newElement = () => getFormFatory({ fields }).form;
    return [
      {
        key: 'content',
        title: t('content'),
        align: 'left',
        width: 170,
        render: (_, { place, element }) => {
          const name = t('element', { number: place + 1 });
          if (isRecord(element)) return <Summary name={name} element={element} />;
          return (
            <ReferenceText
              value={element}
              label={name}
              disabled={isDisabled}
              onChange={(text) => state.set([...path, place], text)}
            />
          );
        },
      },
      {
        key: 'type',
        title: t('kind'),
        align: 'left',
        width: 125,
        // The kind isn't stored but read off the element: an object is 'yuansu', anything else
        // 'zuhe'. Switching puts '' or a new form in its place, and nothing of the old element is
        // carried over.
        render: (_, { place, element }) => (
          <TypeSwitch
            initValue={isRecord(element) ? 'yuansu' : 'zuhe'}
            disabled={isDisabled}
            changeIputType={(type) => state.set([...path, place], type === 'zuhe' ? '' : newElement())}
          />
        ),
      },
      {
        key: 'actions',
        title: t('actions'),
        align: 'left',
        width: 170,
        // A copy goes to the end of the list and is a deep one, so that the two elements don't
        // share nested objects. Deleting moves the later elements down by one place, and with them
        // their paths and row keys.
        render: (_, { place, element }) => (
          <span className="yqt-elements-actions">
            {isRecord(element) && (
              <>
                <Button type="link" size="small" onClick={() => open?.([...path, place])}>
                  {t('settings')}
                </Button>
                <Button
                  type="link"
                  size="small"
                  disabled={isDisabled}
                  onClick={() => state.set(path, [...list(), deepCopy(list()[place])])}
                >
                  {t('copy')}
                </Button>
              </>
            )}
            <Button
              type="link"
              size="small"
              danger
              disabled={isDisabled}
              onClick={() => state.set(path, list().toSpliced(place, 1))}
            >
              {t('delete')}
            </Button>
          </span>
        ),
      },
    ];
  }, [state, path, fields, open, isDisabled, t]);

  return (
    <div className="yqt-elements">
      <div>
        <Button
          type="link"
          size="small"
          disabled={isDisabled}
          onClick={() => state.set([...path, rows.length], getFormFatory({ fields }).form)}
        >
          {t('addElement')}
        </Button>
      </div>
      {rows.length > 0 && <DataGrid columns={columns} rows={rows} rowKey="place" density="standard" width={465} />}
    </div>
  );
}

/** The first texts of an element, to tell it from others. References show what they take; the tooltip also says where. */
function Summary({ name, element }: { name: string; element: object }) {
  const { earlier } = useFieldHost();
  // Takes at most three, from the top level only; numbers, nested objects and empty strings are
  // passed over.
  const texts = Object.values(element)
    .filter((entry) => typeof entry === 'string' && entry !== '')
    .slice(0, 3);
  // Plain pieces of a text stay as they are and references go through nameOf, the one thing in
  // which the visible line and the tooltip differ.
  const write = (nameOf: (path: string) => string) =>
    texts.map((text) =>
      parseText(text)
        .map((part) => (typeof part === 'string' ? part : nameOf(part.path)))
        .join(''),
    );
  const labelOf = (path: string) => referenceLabel(path, stepOf(path, earlier));
  // Leaves out the first key and takes the last of the rest: the keys step, body, title give
  // title. A path of one key has nothing left and gets its full label.
  const lastOf = (path: string) => pathKeys(path).slice(1).at(-1) ?? labelOf(path);
  return (
    <div className="yqt-element-summary" title={write(labelOf).join('\n')}>
      {`${name}　${write(lastOf).join(' · ')}`}
    </div>
  );
}

/**
 * 'yuansu' is an element with fields of its own, 'zuhe' one that is a single text.
 */
type ElementType = 'yuansu' | 'zuhe';

interface TypeSwitchProps {
  initValue?: ElementType;
  disabled?: boolean;
  changeIputType(type: ElementType): void;
}

/** Whether an element is filled in field by field or is one text. The other way gives up what is there, so it asks. */
function TypeSwitch({ initValue = 'yuansu', disabled, changeIputType }: TypeSwitchProps) {
  const { t } = useTranslation('pages/flowForm');
  const names = { yuansu: t('elementType'), zuhe: t('combinationType') };
  return (
    <Radio.Group
      size="small"
      optionType="button"
      buttonStyle="solid"
      value={initValue}
      disabled={disabled}
      options={Object.entries(names).map(([value, label]) => ({ value, label }))}
      onChange={({ target }) => {
        // The buttons are controlled by initValue, so they go on showing the old kind until the
        // confirmed change has reached the element. Cancelling needs no reset.
        const type = target.value as ElementType;
        showConfirm({ title: t('switchTo', { name: names[type] }), onOk: () => changeIputType(type) });
      }}
    />
  );
}
