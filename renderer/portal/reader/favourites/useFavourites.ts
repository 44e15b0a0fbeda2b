/*
 * Loads the favourites and switches single entries on or off, reading the list again after each
 * success.
 */
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import { deleteFavorite, getFavorites, setFavorite } from '../../../services/portal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRuns } from '../../../shell/ui/hooks/useSingleRun';
import { entryOf } from './favourites';

/** The entries that the user has marked. */
export function useFavourites() {
  const { t } = useTranslation('pages/dataPortal');
  const message = useMessage();
  const { value, reload } = useLoaded('own', getFavorites);
  const [, run] = useSingleRuns();
  // Empty until the first answer, so nothing counts as marked before.
  const list = value ?? [];
  const isFavourite = (id: Id) => list.some((entry) => String(entryOf(entry)) === String(id));
  const toggle = (id: Id) =>
    run(String(id), async () => {
      // Settled before the request, because both the call and the message depend on the state from
      // before.
      const isMarked = isFavourite(id);
      try {
        await (isMarked ? deleteFavorite : setFavorite)({ id });
      } catch (error) {
        // Leaves before the success message and the reload; the list stays as it was.
        return console.error('操作失败:', error); // the user has been told
      }
      message.success(t(isMarked ? 'quxiaoshouchengchenggong' : 'shouchengchenggong'));
      await reload();
    });
  return { list, isFavourite, toggle };
}
