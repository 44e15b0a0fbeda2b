/*
 * Lists the marked entries with one button to open and one to unmark each, or a hint when there
 * are none. It changes nothing itself: both buttons hand the entry's id to the owner, who passes
 * new entries in. An entry without a type gets the icon of type 1.
 */
import { StarFilled } from '@ant-design/icons';
import { Empty } from 'antd';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import type { FavouriteEntry } from '../../../services/portal';
import { entryIcon } from '../../catalogue/icons';
import { entryOf, titleOf } from './favourites';

interface FavouriteListProps {
  entries: readonly FavouriteEntry[];
  activeId?: string;
  onOpen(id: Id): void;
  onRemove(id: Id): void;
}

/** The favourites, above the tree. */
export function FavouriteList({ entries, activeId, onOpen, onRemove }: FavouriteListProps) {
  const { t } = useTranslation('pages/dataPortal');
  if (!entries.length) return <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('meiyoushoucang')} />;
  return (
    <ul className="yqt-portal-favourites" aria-label={t('shoucang')}>
      {entries.map((entry) => {
        // Each entry must have a portal_id or an id: the "!" is not checked at run time, and key
        // and both callbacks rest on it.
        const id = entryOf(entry)!;
        // Compared as text, since activeId is a string: 7 would never equal "7".
        return (
          <li key={id} data-active={String(id) === activeId || undefined}>
            <button type="button" title={titleOf(entry)} onClick={() => onOpen(id)}>
              {entryIcon(entry.type ?? 1)}
              <span>{titleOf(entry)}</span>
            </button>
            <button
              type="button"
              className="yqt-portal-close"
              aria-label={t('quxiaoshoucang', { name: titleOf(entry) })}
              onClick={() => onRemove(id)}
            >
              <StarFilled />
            </button>
          </li>
        );
      })}
    </ul>
  );
}
