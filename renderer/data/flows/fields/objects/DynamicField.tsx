/*
 * Draws the children of an object value: first the plain fields, then the groups, each in a
 * section with its own remove button. A child is a group when it has children and groupStem finds
 * a stem in its key. The fields themselves are left to FieldRows, which gets their path; onChange
 * is called here only when a whole group is added or removed.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { isRecord, recordOf } from '../../../../kernel/records';
import { useFormContext } from '../../form/FieldHost';
import { FieldRows } from '../../form/FieldRows';
import { addGroup, childFields, groupStem } from '../../form/factory';
import type { FieldProps } from '../../form/types';

/** A form inside the form. Its numbered groups can be added and removed. */
export function DynamicField({ value, onChange, schema, path, disabled }: FieldProps) {
  const { t } = useTranslation('pages/flowForm');
  const { renewDynamicFields } = useFormContext();
  // The joined key names stand for the shape of the value: { a: 1, b: 2 } gives a and b on two
  // lines. Typing in a child leaves that string as it is, so the fields aren't worked out again; a
  // new or removed key changes it.
  const keys = isRecord(value) ? Object.keys(value).join('\n') : '';
  const fields = useMemo(() => childFields(schema, value), [schema, keys]);
  const isGroup = ({ key, children }: (typeof fields)[number]) =>
    Boolean(children?.length) && groupStem(key) !== undefined;
  const groups = fields.filter(isGroup);
  const single = useMemo(() => fields.filter((field) => !isGroup(field)), [fields]);
  return (
    <div className="yqt-flow-fields">
      {single.length > 0 && <FieldRows fields={single} path={path} isInside />}
      {groups.map((group, place) => {
        // The number is the place among the groups shown, not the one in the key, so the later
        // groups move up when an earlier one is removed.
        const name = `${group.label || groupStem(group.key)} ${place + 1}`;
        return (
          <section key={group.key} className="yqt-part" aria-label={name}>
            <div className="yqt-part-head">
              {name}
              <Button
                type="text"
                size="small"
                icon={<DeleteOutlined />}
                aria-label={t('removeNamed', { name })}
                disabled={disabled}
                onClick={() => {
                  // Leaves out one key in a copy; the other groups keep their keys, gaps included.
                  const { [group.key]: _removed, ...others } = recordOf(value);
                  onChange(others);
                }}
              />
            </div>
            <GroupRows {...{ group, path }} />
          </section>
        );
      })}
      {groups[0] && (
        <Button
          type="dashed"
          size="small"
          className="yqt-flow-add"
          icon={<PlusOutlined />}
          disabled={disabled}
          onClick={() => {
            // The first group is what addGroup gets to work from, which is why the button is drawn
            // only while there is a group.
            onChange(addGroup(value, groups[0]!));
            renewDynamicFields();
          }}
        >
          {t('addNamed', { name: groups[0].label || groupStem(groups[0].key) })}
        </Button>
      )}
    </div>
  );
}

function GroupRows({ group, path }: { group: FieldProps['schema']; path: FieldProps['path'] }) {
  // Built in the render itself, the path would be a new array each time and FieldRows would see a
  // changed prop.
  const inner = useMemo(() => [...path, group.key], [path, group.key]);
  return <FieldRows fields={group.children ?? []} path={inner} isInside />;
}
