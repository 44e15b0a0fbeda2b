/*
 * Draws a list of the surrounding form as rows, with a button to remove each and one to add
 * another. The caller supplies the fields through children and the start values through newRow, so
 * the component knows nothing of what a row holds.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Form } from 'antd';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';

interface SkillRowsProps {
  /** The list in the form. */
  name: string;
  label: string;
  hint: string;
  addText: string;
  newRow: object;
  disabled?: boolean;
  /** The fields of the row at this place. */
  children(place: number): ReactNode;
}

/** Rows of a skill's form that can be added and taken away. */
export function SkillRows({ name, label, hint, addText, newRow, disabled, children }: SkillRowsProps) {
  const { t } = useTranslation('pages/skills');
  // The two numbers of a row differ: its key stays the same for life, its name is the present
  // position. When the first of three rows goes, the others move to 0 and 1 but keep their keys,
  // so their inputs are not mixed up.
  return (
    <Form.Item label={label} extra={hint}>
      <Form.List name={name}>
        {(rows, { add, remove }) => (
          <>
            {rows.map((row) => (
              <div key={row.key} className="yqt-skill-row">
                {children(row.name)}
                {!disabled && (
                  <Button
                    type="text"
                    icon={<DeleteOutlined />}
                    aria-label={t('removeRow')}
                    onClick={() => remove(row.name)}
                  />
                )}
              </div>
            ))}
            {!disabled && (
              <Button type="dashed" icon={<PlusOutlined />} onClick={() => add(newRow)}>
                {addText}
              </Button>
            )}
          </>
        )}
      </Form.List>
    </Form.Item>
  );
}
