/*
 * Picks the list to show by the last segment of the path: `/dataspace/pipelines/runs` gives the
 * runs, while a segment without an entry in the map, such as `pipelines` itself, gives the
 * pipelines.
 */
import { useLocation } from 'react-router';
import { PipelineList } from './PipelineList';
import { AssetList, QualityList } from './RecordLists';
import { RunList } from './RunList';
import { SourceStateList } from './SourceStateList';
import { VersionList } from './VersionList';

const views: Record<string, () => React.ReactNode> = {
  runs: RunList,
  states: SourceStateList,
  versions: VersionList,
  quality: QualityList,
  assets: AssetList,
};

/** Pipelines and all that belongs to them, as tabs of one page. */
export default function PipelinePages() {
  const { pathname } = useLocation();
  const View = views[pathname.split('/').at(-1) ?? ''] ?? PipelineList;
  return <View />;
}
