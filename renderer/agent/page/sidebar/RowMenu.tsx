import { MoreOutlined } from '@ant-design/icons';
import type { MenuProps } from 'antd';
import { useTranslation } from 'react-i18next';
import { ChoiceMenu } from '../../../shell/ui/menu/ChoiceMenu';

/** The button at the end of a row, which shows when the row is pointed at or reached by keyboard. */
export function RowMenu({ menu }: { menu: MenuProps }) {
  const { t } = useTranslation('common');
  return (
    <ChoiceMenu menu={menu} placement="bottomRight">
      <button type="button" className="chat-sdk-row-more" aria-label={t('gengduo')}>
        <MoreOutlined rotate={90} />
      </button>
    </ChoiceMenu>
  );
}
