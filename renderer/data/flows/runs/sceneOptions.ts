import type { FlowRecord } from '../../../contracts/flow';
import type { Scene } from '../../../contracts/flowRun';
import type { Id } from '../../../contracts/widget';
import { getFlowList } from '../../../services/flow';
import { getImplememtAPI } from '../../../services/flowScene';
import { getAppKeyObj } from '../../../shell/ui/appKey';
import { PLATFORM } from '../project/useProject';
import { viewOptions } from '../steps';
import { flowOf } from './runs';

const ALL = 10_000;

export type RunScene = Pick<Scene, 'id' | 'label' | 'flows' | 'interface'>;

/** The scenes of an application. The platform itself has none: there each flow stands for itself. */
export async function readScenes(appid: Id): Promise<RunScene[]> {
  if (String(appid) === PLATFORM) {
    const { results } = await getFlowList({ count: ALL, app_id: 0 });
    return results.map((flow) => ({ ...flow, flows: [flow], interface: null }));
  }
  const { results } = await getImplememtAPI({ p: 1, count: ALL, params: { ...getAppKeyObj(), appid } });
  return results;
}

export interface SceneOption {
  /** False stands for all flows. */
  value: Id | false;
  label: string;
  isflow?: boolean;
  isLeaf?: boolean;
  children?: SceneOption[];
}

/** The choice of a scene, a flow in it, and a view of that flow's runs, once the flow has been read. */
export function sceneOptions(
  scenes: readonly RunScene[],
  { all, whole, read }: { all: string; whole: string; read: Readonly<Record<string, FlowRecord>> },
): SceneOption[] {
  const flowOption = ({ id }: { id: number }, label: string): SceneOption => {
    const views = read[id] && viewOptions(read[id], whole);
    if (views?.length === 1) return { value: id, label, isflow: true, isLeaf: true };
    return {
      value: id,
      label,
      isflow: true,
      isLeaf: false,
      children: views?.map((view) => ({ ...view, isLeaf: true })),
    };
  };
  return [
    { value: false, label: all, isLeaf: true },
    ...scenes.map(({ id, label, flows }): SceneOption => {
      if (flows.length === 1) return flowOption(flows[0]!, label);
      if (!flows.length) return { value: id, label, isLeaf: true };
      return { value: id, label, isLeaf: false, children: flows.map((flow) => flowOption(flow, flow.label)) };
    }),
  ];
}

type Path = readonly (Id | false)[];

/** The flows or views for whose runs a choice asks: none of them is all, and undefined is a scene without flows. */
export function getIds(path: Path | null | undefined, options: readonly SceneOption[]): Id[] | undefined {
  const [first, ...rest] = path ?? [];
  const last = rest.at(-1);
  if (last !== undefined && last !== false) return [last];
  if (first === undefined || first === false) return [];
  const option = options.find(({ value }) => String(value) === String(first));
  if (!option || option.isflow) return [first];
  return option.children?.map(({ value }) => value as Id);
}

/** The one flow that a choice is about. */
export function flowIn(path: Path | null | undefined, options: readonly SceneOption[]): string | undefined {
  const ids = getIds(path, options);
  const isWholeScene = path?.length === 1 && !options.find(({ value }) => String(value) === String(path[0]))?.isflow;
  return ids?.length === 1 && !isWholeScene ? flowOf(ids[0]!) : undefined;
}
