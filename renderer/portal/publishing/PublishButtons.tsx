/*
 * Shows the buttons for sharing an item by public link and for asking for its publication or
 * taking that back. The dialogs are mounted beside the buttons and opened through refs with the
 * current item. A changed status goes to the parent, which passes it back in as publish_status,
 * and that swaps the publication button.
 */
import { Button } from 'antd';
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { SvgApplyForPublication, SvgCForPublication, SvgPublicLink } from '../../shell/ui/icons';
import { Publish, type PublishHandle } from './apply/Publish';
import type { PublishableItem } from './item';
import { PublicLink, type PublicLinkHandle } from './links/PublicLink';

interface PublishButtonsProps {
  item: PublishableItem;
  /** As its list has it; 0 or nothing when nobody has asked for its publication. */
  publish_status: unknown;
  canShare: boolean;
  canPublish: boolean;
  onPublishStatus(status: number): void;
}

/** What the author of a report or form does to let others see it. */
export function PublishButtons({ item, publish_status, canShare, canPublish, onPublishStatus }: PublishButtonsProps) {
  const { t } = useTranslation('pages/analysis');
  const link = useRef<PublicLinkHandle>(null);
  // One dialog serves both buttons and stands outside the choice between them, so it stays mounted
  // when the status changes from 0 to 1 and the button is swapped.
  const publication = useRef<PublishHandle>(null);
  return (
    <>
      {canShare && (
        <>
          <Button icon={<SvgPublicLink />} onClick={() => link.current?.open(item)}>
            {t('gonggonglianjie')}
          </Button>
          <PublicLink ref={link} />
        </>
      )}
      {canPublish && (
        <>
          {publish_status ? (
            <Button icon={<SvgCForPublication />} onClick={() => publication.current?.cancelOpen(item)}>
              {t('quxiaoshenqingfabu')}
            </Button>
          ) : (
            <Button icon={<SvgApplyForPublication />} onClick={() => publication.current?.open(item)}>
              {t('shenqingfabu')}
            </Button>
          )}
          <Publish ref={publication} onPublishSuccess={onPublishStatus} />
        </>
      )}
    </>
  );
}
