/*
 * Creates the canvas of a page inside a host element and follows it with React state. Once the
 * data sets are loaded, the engine and the user profile are fetched and a `Board` is built;
 * another host, device or language destroys it and builds a new one. A changed page does not
 * rebuild the board but is passed to `follow`.
 */
import { type RefObject, useEffect, useEffectEvent, useReducer, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { PaletteEntry } from '../../../../contracts/designer';
import type { AdHocDataSet, DashboardPageConfig, DeviceMode } from '../../../../contracts/workspace';
import { biAdHocAnalysisData, biDataConfigWithData, getColmunById } from '../../../../services/datasheet';
import { storePicture } from '../../../../services/sheet';
import { fetchUserProfile } from '../../../../shell/core/auth';
import { onBackOnline } from '../../../../shell/core/networkStatus';
import { getShareUID } from '../../../../shell/core/shareIdentity';
import { loadDashboardEngine } from '../../../../shell/ui/charts/loadChartEngine';
import type { CanvasSelection } from '../../../canvas/contracts';
import type { ComponentPage } from '../../chart/component';
import { createWidgetData } from '../../query/widgetData';
import { Board } from './Board';

const NOTHING: CanvasSelection = { ids: [], controls: [], chartGroupId: null, group: null };

interface BoardProps {
  place: RefObject<HTMLElement | null>;
  page: DashboardPageConfig;
  mode: DeviceMode;
  pages: readonly ComponentPage[];
  dataSets: readonly AdHocDataSet[];
  /** Without the fields of its data sets no component can ask for rows. */
  isLoading: boolean;
  store(page: DashboardPageConfig, key?: string, joins?: 'always'): void;
  drop(entry: PaletteEntry, x: number, y: number): void;
  /** A step back has changed the layout of the other device. */
  showDevice(mode: DeviceMode): void;
}

/** The canvas of a page with what is selected there. Each device has a canvas of its own. */
export function useBoard(props: BoardProps) {
  const { place, page, mode, isLoading } = props;
  const { language } = useTranslation().i18n; // what runs keeps its texts
  // Turns true once and stays so: a later reload of the data sets must not tear down the canvas.
  // Setting state during render is fine here, as the condition is false the next time.
  const [isReady, setReady] = useState(!isLoading);
  if (!isLoading && !isReady) setReady(true);
  const [board, setBoard] = useState<Board>();
  const [selection, select] = useState(NOTHING);
  // The board stays the same object when it changes, so setting it again would not render. Raising
  // a counter does.
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  // Wrapped in an object so that even a rejection with undefined counts as a failure.
  const [failure, setFailure] = useState<{ error: unknown }>();

  // The board outlives the render that created it. Its callbacks read the props through this ref,
  // or they would keep calling the functions of that first render.
  const latest = useRef(props);
  useEffect(() => {
    latest.current = props;
  });
  // As an effect event it reads the current `page` without making the page a reason to rebuild.
  const create = useEffectEvent((host: HTMLElement): Board => {
    const created = new Board(
      host,
      page,
      mode,
      {
        type: mode === 'mobile' ? 2 : 1,
        staticPath: '/static',
        biDataConfig: (id) => getColmunById(id, { skipErrorMessage: true }),
        biDataConfigWithData: (request) => biDataConfigWithData(request, getShareUID()),
        uploadImage: storePicture,
        widgetData: createWidgetData(
          () => latest.current,
          (request) => biAdHocAnalysisData(request, getShareUID()),
        ),
        takeDrop: (...drop) => latest.current.drop(...drop),
      },
      { store: (...step) => latest.current.store(...step), changed: redraw },
    );
    created.canvas.on('selection', select);
    return created;
  });
  useEffect(() => {
    const host = place.current;
    if (!isReady || !host || !language) return undefined;
    let isGone = false;
    let own: Board | undefined;
    Promise.all([loadDashboardEngine(), fetchUserProfile()])
      .then(() => {
        // Loading may end after the cleanup. A board created then would never be destroyed.
        if (isGone) return;
        own = create(host);
        setBoard(own);
      })
      .catch((error) => !isGone && setFailure({ error }));
    // `own` is still undefined if the network returns before the board exists.
    const stopWaiting = onBackOnline(() => own?.dashboard.readLost());
    return () => {
      isGone = true;
      stopWaiting();
      own?.destroy();
      setBoard(undefined);
      select(NOTHING);
    };
  }, [place, mode, isReady, language]);

  const showDevice = useEffectEvent(props.showDevice);
  useEffect(() => {
    const shown = board?.follow(page);
    if (shown && shown !== board?.mode) showDevice(shown);
  }, [board, page]);

  // Thrown while rendering, so that an error boundary can catch it; a rejected promise would not
  // reach one.
  if (failure) throw failure.error;
  return { board, selection };
}
