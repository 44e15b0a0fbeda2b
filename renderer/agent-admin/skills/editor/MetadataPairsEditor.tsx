/*
 * Draws a key field and a value field for each row of a form list, whose adding and removing
 * SkillRows handles; the index it passes in leads each field's path.
 */
import { Form, Input } from 'antd';
import { useTranslation } from 'react-i18next';
import { SkillRows } from './SkillRows';

/** The free keys of a skill, in the form's list "metadata_pairs". */
export function MetadataPairsEditor({ disabled }: { disabled?: boolean }) {
  const { t } = useTranslation('pages/skills');
  // A key made of blanks alone fails the check, while an empty value passes and pairsToMetadata
  // stores it as ''.
  return (
    <SkillRows
      name="metadata_pairs"
      label={t('skillManager.metadata')}
      hint={t('skillManager.metadataHint')}
      addText={t('skillManager.metadataAdd')}
      newRow={{ key: '', value: '' }}
      disabled={disabled}
    >
      {(place) => (
        <>
          <Form.Item
            name={[place, 'key']}
            rules={[{ required: true, whitespace: true, message: t('skillManager.metadataKeyRequired') }]}
          >
            <Input placeholder={t('skillManager.metadataKeyPlaceholder')} />
          </Form.Item>
          <Form.Item name={[place, 'value']}>
            <Input placeholder={t('skillManager.metadataValuePlaceholder')} />
          </Form.Item>
        </>
      )}
    </SkillRows>
  );
}
