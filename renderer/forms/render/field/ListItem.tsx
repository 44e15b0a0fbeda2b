import { Form } from 'antd';
import { useRenderContext } from '../context';
import { type ListItemProps, renderCore } from './RenderCore';

export function ListItem({ schema, name, path, addons, Widget }: ListItemProps) {
  const { engine } = useRenderContext();
  return (
    <div className="fr-cell" style={{ width: '100%' }}>
      <Form.Item label={schema.title} className="fr-list-item">
        <Form.List name={[...name]}>
          {(fields, { add, remove, move }) => {
            const max = Number(schema.max) || Number.POSITIVE_INFINITY;
            const isFixed = schema.readOnly === true || schema.disabled === true;
            return (
              <Widget
                {...schema.props}
                {...{ schema, addons, fields, rootPath: path, renderCore }}
                readOnly={isFixed}
                canAdd={!isFixed && fields.length < max}
                canRemove={!isFixed && fields.length > (Number(schema.min) || 0)}
                addItem={(row = {}) => {
                  if (fields.length >= max) return;
                  add(row);
                  engine.changed(path);
                }}
                removeItem={(position: number) => {
                  remove(position);
                  engine.changed(path);
                }}
                moveItem={(from: number, to: number) => {
                  move(from, to);
                  engine.changed(path);
                }}
              />
            );
          }}
        </Form.List>
      </Form.Item>
    </div>
  );
}
