/*
 * Offers the entries of CHANNELS in a menu behind one button and reports the choice through
 * onCreate; it creates no message itself.
 */
import { PlusOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useTranslation } from 'react-i18next';
import { ChoiceMenu } from '../../../shell/ui/menu/ChoiceMenu';
import { CHANNELS, ChannelIcon, getPushTypeName } from './channels';

/** Asks by which channel a new message shall go. */
export function NewMessage({ onCreate }: { onCreate(channel: number): void }) {
  const { t } = useTranslation('pages/datapush');
  return (
    <ChoiceMenu
      menu={{
        items: CHANNELS.map((channel) => ({
          key: String(channel),
          icon: <ChannelIcon type={channel} colour="var(--ant-color-primary)" />,
          label: getPushTypeName(channel, t),
        })),
        // Menu keys are strings, so `'3'` is turned back into the number 3 that onCreate takes.
        onClick: ({ key }) => onCreate(Number(key)),
      }}
    >
      <Button type="primary" icon={<PlusOutlined />}>
        {t('chuangjiantuisong')}
      </Button>
    </ChoiceMenu>
  );
}
