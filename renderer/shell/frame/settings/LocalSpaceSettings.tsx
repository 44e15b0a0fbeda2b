/*
 * Shows a row for each local space, with its name, its path and buttons to rename and remove it,
 * and below them a button to add one. The list comes from useLocalSpaces and the work behind the
 * buttons from useLocalSpaceActions; nothing is stored here.
 */
import { DeleteOutlined, EditOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Tooltip } from 'antd';
import { useTranslation } from 'react-i18next';
import { getLocalSpaceDisplayName, useLocalSpaces } from '../../core/localSpaces';
import { useLocalSpaceActions } from '../local-spaces/useLocalSpaceActions';
import { SettingRow } from './parts';

/**
 * The path is also the title of its element, so hovering shows it in full even where the styles
 * cut it short.
 */
export function LocalSpaceSettings() {
  const { t } = useTranslation('pages/clientSettings');
  // An undefined list counts as empty: no rows, but the button for adding is there.
  const spaces = useLocalSpaces() ?? [];
  const { add, rename, remove } = useLocalSpaceActions(spaces);
  return (
    <>
      {spaces.map((space) => (
        <SettingRow key={space.id} title={getLocalSpaceDisplayName(space)}>
          <div className="yqt-settings-space">
            <span title={space.path}>{space.path}</span>
            <Tooltip title={t('chongmingming')}>
              <Button
                type="text"
                icon={<EditOutlined />}
                aria-label={t('chongmingming')}
                onClick={() => rename(space)}
              />
            </Tooltip>
            <Tooltip title={t('yichu')}>
              <Button
                type="text"
                danger
                icon={<DeleteOutlined />}
                aria-label={t('yichu')}
                onClick={() => remove(space)}
              />
            </Tooltip>
          </div>
        </SettingRow>
      ))}
      <Button type="dashed" icon={<PlusOutlined />} className="yqt-settings-add" onClick={add}>
        {t('tianjiawenjianjia')}
      </Button>
    </>
  );
}
