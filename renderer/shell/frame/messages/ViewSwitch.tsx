/*
 * Renders the switch between unread and all messages. The caller owns showsAll and flips it in
 * onSwitch; the link text names the present view, while the tooltip names the one that a click
 * brings.
 */
import { Button, Tooltip } from 'antd';
import { useTranslation } from 'react-i18next';

interface ViewSwitchProps {
  showsAll: boolean;
  /**
   * Shown in the unread view alone.
   */
  unreadCount: number;
  onSwitch(): void;
}

/** Says which messages the list shows, and leads to the others. */
export function ViewSwitch({ showsAll, unreadCount, onSwitch }: ViewSwitchProps) {
  const { t } = useTranslation('pages/message');
  return (
    <span>
      {!showsAll && (
        <>
          {unreadCount}
          {t('tiao')}
        </>
      )}
      <Tooltip title={t(showsAll ? 'zhikanweidu' : 'kanquanbu')}>
        <Button type="link" size="small" className="yqt-message-switch" onClick={onSwitch}>
          {t(showsAll ? 'chakanquanbuxiaoxi' : 'weiduxiaoxi')}
        </Button>
      </Tooltip>
    </span>
  );
}
