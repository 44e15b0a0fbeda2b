/*
 * Draws all rows of a list, stacked or as cards, with the fields of a row behind a memo. Both
 * layouts pass the whole list to RowFields, whose own comparison decides what counts as a change.
 */
import { Card } from 'antd';
import { memo, type ReactNode } from 'react';
import { useFormText } from '../../context';
import { type ListWidgetProps, registerWidget } from '../../registry';
import { ListFrame, type ListSettings, RemoveButton } from './ListFrame';

/**
 * The memo compares the schema, the position and the steps of rootPath as text, since an equal
 * path may come as a new array: ["a", 0] gives "a,0" both times. A new renderCore alone doesn't
 * draw the row again, so it mustn't be relied on to bring changes into the row.
 */
interface RowProps extends Pick<ListWidgetProps, 'renderCore' | 'schema' | 'rootPath'> {
  position: number;
}

/** The fields of one row. They draw themselves again, so that the row does so only when it moves. */
export const RowFields = memo(
  ({ renderCore, schema, rootPath, position }: RowProps): ReactNode => (
    <div className="fr-fields">{renderCore({ schema, parentPath: [position], rootPath: [...rootPath, position] })}</div>
  ),
  (one, other) =>
    one.schema === other.schema && one.position === other.position && one.rootPath.join() === other.rootPath.join(),
);

/**
 * The key follows the row when others come or go, while the number shown is its position plus one.
 */
function StackedRows(list: ListSettings) {
  return (
    <ListFrame list={list}>
      {list.fields.map(({ key, name }) => (
        <div className="fr-row" key={key}>
          <span className="fr-row-number">{name + 1}</span>
          <RowFields {...list} position={name} />
          <RemoveButton list={list} position={name} />
        </div>
      ))}
    </ListFrame>
  );
}

function Cards(list: ListSettings) {
  const t = useFormText();
  return (
    <ListFrame list={list}>
      {list.fields.map(({ key, name }) => (
        <Card
          key={key}
          size="small"
          className="fr-card"
          title={`${list.schema.items?.title ?? t('item')} ${name + 1}`}
          extra={<RemoveButton list={list} position={name} />}
        >
          <RowFields {...list} position={name} />
        </Card>
      ))}
    </ListFrame>
  );
}

for (const widget of ['list', 'list1']) registerWidget({ widget, component: StackedRows });
for (const widget of ['cardList', 'cardListView']) registerWidget({ widget, component: Cards });
