/*
 * Draws the rows of a list as cards, for two widget names.
 */
import { Card } from 'antd';
import { useFormText } from '../../context';
import { RowFields } from '../../field/RowFields';
import { registerWidget } from '../../registry';
import { ListFrame, type ListSettings, RemoveButton } from './ListFrame';

/**
 * Cards keep the row's key and are numbered from its position: with the items titled "Contact",
 * position 2 reads "Contact 3". Without such a title, the translated word for an item stands
 * there.
 */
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

for (const widget of ['cardList', 'cardListView']) registerWidget({ widget, component: Cards });
