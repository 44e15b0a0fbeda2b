/** Integration scenes: groups of flows that were made for one purpose. */
import type { FieldSchema } from '../contracts/flow';
import type { Scene, SceneType } from '../contracts/flowRun';
import type { Id } from '../contracts/widget';
import { http, KR_BASE, pathOf, type Query } from '../shell/core/service';

/**
 * Ends in a slash, which `scenePath` and the list address in `createImplementAPI` rely on.
 */
const SCENES = `${KR_BASE}/implement/`;
const scenePath = (id: Id) => SCENES + pathOf`${id}/`;

interface SceneQuery {
  p: number;
  count: number;
  params?: Query;
  ordering?: string;
}

/** @public */
export async function getImplememtAPI({ params, ...paging }: SceneQuery) {
  // `params` is spread flat among the paging fields, which come last and win: `params: { p: 5 }`
  // with `p: 1` asks for page 1.
  const page = await http.records<{ results: Scene[]; count: number }>(SCENES, { ...params, ...paging });
  // A scene without flows gets an empty list, so callers can loop over `flows`. `results` itself
  // stays undefined when the answer has none.
  return { ...page, results: page.results?.map((scene) => ({ ...scene, flows: scene.flows ?? [] })) };
}

/**
 * The list address depends on the application: `appid` 3 gives `?appid=3&p=1&count=50&label=`, and
 * null leaves the first part out. It has to match the list's own query to name the same list.
 */
export const createImplementAPI = (scene: { label: string; interface: Id; appid: Id | null }) =>
  http.post<Scene>(SCENES, scene, {
    listedAt: `${SCENES}?${scene.appid ? `appid=${scene.appid}&` : ''}p=1&count=50&label=`,
  });

export const updateImplementAPI = (id: Id, change: Partial<Pick<Scene, 'label' | 'enable'>>) =>
  http.patch<Scene>(scenePath(id), change);

export const deleteImplementAPI = (id: Id) => http.delete(scenePath(id));
export const cloneImplementAPI = (id: Id) => http.post(`${scenePath(id)}clone/`);
export const implementUnbindAPI = (id: Id) => http.post(`${scenePath(id)}unbind/`);

export const getImplementManualFieldsAPI = ({ id }: { id: Id }) =>
  http.get<FieldSchema[]>(`${scenePath(id)}manual_fields/`);

export const getInterfaceAPI = (query: Query) => http.records<SceneType[]>(`${KR_BASE}/interface/`, query);
export const getAppInterfaceAPI = (appid: Id) => http.records<SceneType[]>(pathOf`${KR_BASE}/interface/app/${appid}/`);

/** Where a phone authorises an application that has no account form. */
export const getSuiteCode = (api: string) => http.get<{ url: string }>(`${KR_BASE}/auth/wechat_suite/qr/`, { api });
