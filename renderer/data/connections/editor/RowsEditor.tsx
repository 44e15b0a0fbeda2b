/*
 * Edits a list of records inside an antd form, a line for each record and a control for each
 * column. Form.List holds the rows and binds each control to its path, so nothing is kept or
 * reported here.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Form, Input, Select } from 'antd';
import type { NamePath } from 'antd/es/form/interface';
import { useTranslation } from 'react-i18next';

interface RowColumn {
  /**
   * The property of the record that this column edits; it is also the React key, so it must be
   * unique among the columns.
   */
  name: string;
  placeholder: string;
  options?: { value: string; label: string }[];
}

interface RowsEditorProps {
  name: NamePath;
  columns: RowColumn[];
  newRow: object;
}

/** A list of small records in a form, a line each. */
export function RowsEditor({ name, columns, newRow }: RowsEditorProps) {
  const { t } = useTranslation('pages/externalConnections');
  // A column with options becomes a select, any other a text input. Value and onChange come from
  // the Form.Item around it.
  const control = ({ placeholder, options }: RowColumn) =>
    options ? (
      <Select placeholder={placeholder} aria-label={placeholder} options={options} />
    ) : (
      <Input placeholder={placeholder} aria-label={placeholder} />
    );
  // row.key stays with a record while row.name is its present index, so removing a line doesn't
  // mix up the inputs below it.
  return (
    <Form.List name={name as (string | number)[]}>
      {(rows, { add, remove }) => (
        <div className="yqt-connection-rows">
          {rows.map((row) => (
            <div key={row.key}>
              {columns.map((column) => (
                <Form.Item key={column.name} noStyle name={[row.name, column.name]}>
                  {control(column)}
                </Form.Item>
              ))}
              <Button
                type="text"
                icon={<DeleteOutlined />}
                aria-label={t('actions.removeRow')}
                onClick={() => remove(row.name)}
              />
            </div>
          ))}
          <Button type="dashed" icon={<PlusOutlined />} onClick={() => add(newRow)}>
            {t('actions.addRow')}
          </Button>
        </div>
      )}
    </Form.List>
  );
}
