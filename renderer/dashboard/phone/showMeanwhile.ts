import './phone.css';
import { cssPrefix } from '../../charts/core/base/cssPrefix';
import { LoadingCover } from '../../charts/core/frame/LoadingCover';
import type { Dashboard } from '../../contracts/dashboard';

/** Does some work while a dashboard is shown otherwise, behind a cover. `turn` shows it so, and then as it was. */
export async function showMeanwhile<Result>(
  { rootEl, mainEl: { el } }: Dashboard,
  turn: (isMeanwhile: boolean) => void,
  work: () => Promise<Result>,
): Promise<Result> {
  const viewport = el.closest(`.${cssPrefix}-dashboard_viewport`)!;
  const { scrollTop } = viewport;
  const cover = new LoadingCover();
  rootEl.el.append(cover.el.addClass(`${cssPrefix}-phone_cover`).el);
  cover.open();
  turn(true);
  // Some phones take pictures as coarse as the page is shown.
  const { transform } = el.style;
  el.style.transform = '';
  try {
    return await work();
  } finally {
    el.style.transform = transform;
    turn(false);
    viewport.scrollTop = scrollTop;
    cover.el.el.remove();
  }
}
