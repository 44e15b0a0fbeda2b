/*
 * Picks the page to show from the address: the application from appid, the view from the last part
 * of the path.
 */
import { Navigate, useLocation, useParams } from 'react-router';
import { selectApps } from '../../../shell/core/applications';
import { useAppStore } from '../../../shell/core/store';
import { Loading } from '../../../shell/ui/page/Loading';
import { RunLog } from '../runs/log/RunLog';
import { SummaryLog } from '../runs/summary/SummaryLog';
import { SceneList } from '../scenes/SceneList';
import { PLATFORM } from './useProject';
import './project.css';

const views: Record<string, () => React.ReactNode> = { scenes: SceneList, summary: SummaryLog, runs: RunLog };

/** The automation flows of an application: its scenes, their results and their runs, as tabs of one page. */
export default function FlowProject() {
  const { appid } = useParams();
  const { pathname } = useLocation();
  const { list, loading } = useAppStore((state) => state.apps);
  // Without an appid the address is replaced by the scenes of this one. That waits while an empty
  // list is loading, or it would lead to PLATFORM too early.
  const first = useAppStore(selectApps)[0]?.id ?? PLATFORM;
  if (!appid)
    return loading && !list.length ? (
      <Loading loading />
    ) : (
      <Navigate replace to={`/dataspace/project/${first}/scenes`} />
    );
  const View = views[pathname.split('/').at(-1) ?? ''] ?? SceneList;
  // Another application mounts the view anew, so no state is carried over.
  return <View key={appid} />;
}
