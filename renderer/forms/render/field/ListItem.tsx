/*
 * Binds a list to the library's form and hands its widget the rows, the limits and the operations
 * on them. Adding and removing go through the library's form first and are then reported to the
 * engine. In the "check" place the widget is left out, and the rows' fields are mounted directly.
 */
import { Form } from 'antd';
import { use } from 'react';
import type { Json } from '../../../contracts/widget';
import { useRenderContext } from '../context';
import type { ListRow, ListWidgetProps } from '../registry';
import { FieldPlace } from './FieldPlace';
import { getListColumns } from './layout';
import { type ListItemProps, renderCore } from './RenderCore';
import { RowFields } from './RowFields';
import { buildFieldTooltip, buildListLabel } from './texts';
import { buildWidgetProps } from './widgetProps';

interface ListOperations {
  add(row: Json): void;
  remove(position: number): void;
}

/** The frame of a list. Its label stands beside it as long as it is empty, and above it once there are rows. */
export function ListItem({ schema, widgetName, name, path, addons, rules, Widget }: ListItemProps) {
  const context = useRenderContext();
  const { engine, layout, widgets } = context;
  const settings = buildWidgetProps(schema, widgetName, addons, context);
  const place = use(FieldPlace);

  const listProps = (fields: ListRow[], { add, remove }: ListOperations): Partial<ListWidgetProps> => {
    // A max that is missing, 0 or not a number sets no limit. With min 1 and max 3, a list of 3
    // rows can lose one but gain none.
    const max = Number(schema.max) || Number.POSITIVE_INFINITY;
    const isFixed = schema.readOnly === true || schema.disabled === true;
    return {
      fields,
      rootPath: path,
      renderCore,
      readOnly: isFixed,
      canAdd: !isFixed && fields.length < max,
      canRemove: !isFixed && fields.length > (Number(schema.min) || 0),
      addItem(row) {
        if (fields.length >= max) return;
        add(engine.newRow(path, row));
        // The length is still the one from before the add, so it is the new row's position: 2 when
        // there were two rows.
        engine.rowsChanged(path, fields.length);
      },
      removeItem(position) {
        remove(position);
        engine.rowsChanged(path);
      },
    };
  };

  // The list's own rules are registered here too, so that they count even though no widget or
  // error text is drawn.
  if (place === 'check') {
    return (
      <Form.List name={[...name]} rules={rules as never}>
        {(fields) =>
          fields.map((row) => (
            <RowFields key={row.key} {...{ schema, renderCore, rootPath: path }} position={row.name} />
          ))
        }
      </Form.List>
    );
  }
  return (
    <div className={`fr-cell ${schema.className ?? ''}`} style={{ width: '100%' }}>
      <Form.List name={[...name]} rules={rules as never}>
        {(fields, operations, { errors }) => {
          // Beside its label an empty list goes back to one line, and its first row moves it
          // below, unless display is "inline". An empty "drawerList" stays below.
          const isInline =
            layout.displayType !== 'column' &&
            (schema.display === 'inline' || (fields.length === 0 && widgetName !== 'drawerList'));
          return (
            <Form.Item
              className="fr-list-field"
              layout={isInline ? 'horizontal' : 'vertical'}
              label={place === 'form' && buildListLabel(schema, layout.displayType, widgets)}
              required={schema.required === true && schema.readOnly !== true}
              tooltip={buildFieldTooltip(schema, layout.displayType)}
              {...(isInline && getListColumns(schema, layout))}
            >
              <FieldPlace value="form">
                <Widget {...settings} {...listProps(fields, operations)} />
              </FieldPlace>
              <Form.ErrorList errors={errors} />
            </Form.Item>
          );
        }}
      </Form.List>
    </div>
  );
}
