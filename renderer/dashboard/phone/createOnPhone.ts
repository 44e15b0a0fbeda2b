import type { DashboardConfig, RuntimeOptions } from '../../contracts/dashboard';
import type { Json } from '../../contracts/widget';
import { LMDashboard } from '../runtime/LMDashboard';
import { phonePage } from './phonePage';
import { showMeanwhile } from './showMeanwhile';

/** A phone that is held upright. On its side it has room for the page of a desk. */
const WIDEST_PLACE = 600;

/**
 * Runs a dashboard on a phone. An ordinary one stands in one column there; on a phone that lies on its side, on paper and
 * in files it is as its author has laid it out.
 */
export function createOnPhone(
  place: HTMLElement,
  page: DashboardConfig & Json,
  { options }: { options: RuntimeOptions },
): LMDashboard {
  const column = phonePage(page, page.reportType);
  if (column === page) return LMDashboard.create(place, page, { options });
  let isForFile = false;
  const wanted = () => (isForFile || place.clientWidth > WIDEST_PLACE ? page : column);
  let shown = wanted();
  function turn(): void {
    if (place.clientWidth === 0 || shown === wanted()) return; // what is hidden comes back as it was
    shown = wanted();
    const { canvas, layout, charts } = shown;
    dashboard.update({ canvas, layout, charts });
  }

  const asDesigned = <Result>(work: () => Promise<Result>): Promise<Result> =>
    showMeanwhile(
      dashboard,
      (isMeanwhile) => {
        isForFile = isMeanwhile;
        turn();
      },
      work,
    );

  const dashboard = LMDashboard.create(place, shown, { options: { ...options, asDesigned } });
  const observer = new ResizeObserver(turn);
  observer.observe(place);
  dashboard.on('destroyed', () => observer.disconnect());
  return dashboard;
}
