import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Form, Input } from 'antd';
import { useTranslation } from 'react-i18next';

/** The free keys of a skill, in the form's list "metadata_pairs". */
export function MetadataPairsEditor({ disabled }: { disabled?: boolean }) {
  const { t } = useTranslation('pages/skills');
  return (
    <Form.Item label={t('skillManager.metadata')} extra={t('skillManager.metadataHint')}>
      <Form.List name="metadata_pairs">
        {(rows, { add, remove }) => (
          <>
            {rows.map(({ key, name }) => (
              <div key={key} className="yqt-skill-row">
                <Form.Item
                  name={[name, 'key']}
                  rules={[{ required: true, whitespace: true, message: t('skillManager.metadataKeyRequired') }]}
                >
                  <Input placeholder={t('skillManager.metadataKeyPlaceholder')} />
                </Form.Item>
                <Form.Item name={[name, 'value']}>
                  <Input placeholder={t('skillManager.metadataValuePlaceholder')} />
                </Form.Item>
                {!disabled && (
                  <Button
                    type="text"
                    icon={<DeleteOutlined />}
                    aria-label={t('removeRow')}
                    onClick={() => remove(name)}
                  />
                )}
              </div>
            ))}
            {!disabled && (
              <Button type="dashed" icon={<PlusOutlined />} onClick={() => add({ key: '', value: '' })}>
                {t('skillManager.metadataAdd')}
              </Button>
            )}
          </>
        )}
      </Form.List>
    </Form.Item>
  );
}
