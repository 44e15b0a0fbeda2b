/*
 * Draws a list field for phones, one box per row with its fields, a delete button and, below the
 * rows, an add button. Adding and removing first pass through a page function if one is
 * configured, and that function decides whether the change goes ahead. A long list draws just the
 * rows in view between two spacers of matching height, while HiddenRows is told which rows are
 * drawn.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import type { Json } from '../../../contracts/widget';
import { useRenderContext } from '../../render/context';
import { HiddenRows } from '../../render/field/HiddenRows';
import { RowFields } from '../../render/field/RowFields';
import { useRowsInView } from '../../render/field/useRowsInView';
import { useShown } from '../../render/field/useShown';
import type { ListWidgetProps } from '../../render/registry';
import { usePhoneText } from '../usePhoneText';

interface SimpleListProps extends ListWidgetProps {
  /** Functions of the page, or their names: they decide whether and when a row comes or goes. */
  onAdd?: unknown;
  onRemove?: unknown;
  addBtnProps?: { children?: string };
}

/**
 * The page calls add, with or without a first row, when it agrees; as long as it doesn't, the list
 * stays as it is.
 */
type AddHook = (add: (row?: Json) => void, context: { schema: unknown; data?: Json }) => void;
type RemoveHook = (remove: () => void, context: { schema: unknown; index: number }) => void;

/** All lists look like this on a phone: each row is a box of its own. */
export function SimpleList(list: SimpleListProps) {
  const { t } = usePhoneText();
  const { schema, fields, canAdd, canRemove, hideAdd, hideDelete, addBtnProps } = list;
  const { methods } = useRenderContext();
  // A saved form can only name a function; the page has it.
  const hook = <Hook,>(name: 'onAdd' | 'onRemove'): Hook | undefined => {
    // A hook given to the component wins over the one in the schema's props.
    const own = list[name] ?? schema.props?.[name];
    // Object.hasOwn keeps a name like "toString" from finding an inherited method. A name the page
    // doesn't have stays a string, so the next line gives undefined and the row is added or
    // removed without asking.
    const found = typeof own === 'string' && Object.hasOwn(methods, own) ? methods[own] : own;
    return typeof found === 'function' ? (found as Hook) : undefined;
  };
  const add = () => {
    const ask = hook<AddHook>('onAdd');
    if (ask) ask((row) => list.addItem(row), { schema, data: undefined });
    else list.addItem();
  };
  const remove = (index: number) => {
    const ask = hook<RemoveHook>('onRemove');
    if (ask) ask(() => list.removeItem(index), { schema, index });
    else list.removeItem(index);
  };
  // Each field stands below the one before it.
  const rows = useRowsInView(fields, 60 + 90 * Object.keys(schema.items?.properties ?? {}).length);
  // Scrolling by row number is needed just for a long list, where the wanted row may not be drawn
  // yet; in a short one all rows are in the document.
  useShown(list.addons, ([row]) => typeof row === 'number' && rows.isLong && rows.scrollTo(row));
  return (
    <div className="frm-list">
      <div className={rows.isLong ? 'fr-long' : undefined} ref={rows.box}>
        <div style={{ height: rows.before }} />
        {rows.rows.map(({ key, name }) => (
          <div key={key} className="fr-row-place" ref={rows.isLong ? rows.followRow(key) : undefined}>
            <section className="fm-row">
              <header>
                <span>
                  {typeof schema.title === 'string' && schema.title ? schema.title : t('item')} {name + 1}
                </span>
                {canRemove && !hideDelete && (
                  <Button type="link" danger size="small" icon={<DeleteOutlined />} onClick={() => remove(name)}>
                    {t('delete')}
                  </Button>
                )}
              </header>
              <RowFields {...list} position={name} />
            </section>
          </div>
        ))}
        <div style={{ height: rows.after }} />
      </div>
      <HiddenRows list={list} drawn={rows.rows} />
      {canAdd && !hideAdd && (
        <Button block type="dashed" icon={<PlusOutlined />} onClick={add}>
          {addBtnProps?.children ?? t('add')}
        </Button>
      )}
    </div>
  );
}
