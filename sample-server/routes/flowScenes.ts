/*
 * Manages scenes: groups of flows that belong to an application and are made, switched, copied and
 * listed as one. A scene keeps just the ids of its flows, and shown looks the flows up in the
 * flows area for each answer, so a renamed or removed flow needs no change here. Creating or
 * cloning a scene first adds flows there and then stores their new ids. The scenes live in one
 * array in memory, which is also handed out in the returned control. The flows area must exist
 * before the routes are set up.
 */
import type { Scene, SceneType } from '../../renderer/contracts/flowRun';
import { notFound, RefusedRequest, reply, type SampleRequest } from '../http';
import { page } from '../paging';
import type { SampleServer } from '../server';

interface StoredScene extends Omit<Scene, 'flows'> {
  organisation: number;
  appid: string;
  flow_ids: number[];
}

export interface FlowScenesControl {
  scenes: StoredScene[];
  of(request: SampleRequest, appid: unknown): Scene[];
}

/**
 * Without kind the entry has no type key at all, rather than an undefined one.
 */
const type = (id: number, label: string, scenario: string, appkey = '', kind?: number): SceneType => ({
  id,
  label,
  scenario,
  appkey,
  app: null,
  min_version: null,
  sort: id,
  ...(kind !== undefined && { type: kind }),
});

/** What each kind of scene begins with stands in one of the demo's flows. */
const types = [
  { ...type(1, '订单同步到业务系统', '订单', 'erp@2.1'), flows: [7101] },
  { ...type(2, '日报提醒', '通知', 'mail@1.0'), flows: [7105] },
  { ...type(3, '大额订单分发', '订单', 'crm@1.0'), flows: [7102] },
  { ...type(5, '库存提醒', '库存', 'erp@2.1'), flows: [7106] },
  { ...type(4, '旧版接口', '订单', '', -1), flows: [] },
];
const CUSTOM = 'custom_flow';

/** Groups of flows that are switched on and off together. */
export function flowSceneRoutes(server: SampleServer): FlowScenesControl {
  const { flows } = server.areas;
  // The first scene added gets 8201, and the id of a deleted scene isn't given out again.
  let lastId = 8200;
  const scenes: StoredScene[] = [];
  function add(scene: Omit<StoredScene, 'id'>): StoredScene {
    lastId += 1;
    const added = { ...scene, id: lastId };
    scenes.push(added);
    return added;
  }
  if (server.seed === 'demo') {
    const base = { organisation: 1, appid: '1', enable: false };
    add({ ...base, label: '订单处理', interface: types[0]!, flow_ids: [7101, 7102, 7104] });
    add({ ...base, label: '全渠道对账', interface: types[2]!, flow_ids: [7103] });
    add({
      ...base,
      label: '日报提醒',
      enable: true,
      interface: { id: CUSTOM, label: '自定义流程', type: -1 },
      flow_ids: [7105],
    });
    add({ ...base, label: '待接入', interface: types[1]!, flow_ids: [] });
  }

  function shown(
    request: SampleRequest,
    { organisation: _own, appid: _appid, flow_ids, ...scene }: StoredScene,
  ): Scene {
    // The flows come in the order of the flows area, not of flow_ids. Ids without a flow in this
    // organisation are left out.
    const known = flows.of(request).filter(({ id }) => flow_ids.includes(id));
    return { ...scene, flows: known.map(({ id, label }) => ({ id, label })) };
  }
  // Application 0 stands in for a missing appid. It has its own scenes here and doesn't gather
  // those of the others.
  const stored = ({ organisationId }: SampleRequest, appid: unknown) =>
    scenes.filter((scene) => scene.organisation === organisationId && scene.appid === String(appid ?? '0'));
  function find(request: SampleRequest): StoredScene {
    const found = scenes.find(
      ({ id, organisation }) => String(id) === request.params.id && organisation === request.organisationId,
    );
    if (!found) throw new RefusedRequest(404, '场景不存在');
    return found;
  }
  const of = (request: SampleRequest, appid: unknown) => stored(request, appid).map((scene) => shown(request, scene));

  const path = '/api/kr/implement/';
  server.get(path, (request) => {
    const { appid, enable, label = '', ordering = '', ...paging } = request.query;
    // enable is text in the query, so the scene's value is compared as 'true' or 'false'; left
    // out, it filters nothing.
    const found = of(request, appid).filter(
      (scene) => scene.label.includes(label) && (!enable || String(scene.enable) === enable),
    );
    // Sorting keeps equal rows in their order, so the last field is sorted first and the first one
    // decides. '-label,id' sorts by id, then by label downwards, and equal labels stay in order of
    // id.
    for (const field of ordering.split(',').filter(Boolean).toReversed()) {
      const name = field.replace('-', '') as 'id' | 'label';
      const sign = field.startsWith('-') ? -1 : 1;
      // The values are compared as text, and numeric still puts 9 before 10.
      found.sort((one, other) => sign * String(one[name]).localeCompare(String(other[name]), 'zh', { numeric: true }));
    }
    return page(found, paging);
  });
  server.post(path, (request) => {
    const { label, interface: wanted, appid } = request.body;
    const name = String(label ?? '').trim();
    if (!name) return reply(400, { detail: '请填写名称' });
    const kind = types.find(({ id }) => id === wanted);
    if (!kind && wanted !== CUSTOM) return reply(400, { detail: '没有这种场景' });
    // A known kind brings copies of its template flows, or no flow if it names none. For a custom
    // scene the single undefined makes flows.add create one empty flow.
    const templates = kind ? flows.of(request).filter(({ id }) => kind.flows.includes(id)) : [undefined];
    const made = templates.map((like) => flows.add(request, name, like).id);
    const scene = add({
      organisation: request.organisationId,
      appid: String(appid ?? '0'),
      label: name,
      enable: false,
      interface: kind ?? { id: CUSTOM, label: '自定义流程', type: -1 },
      flow_ids: made,
    });
    return shown(request, scene);
  });
  server.route('PATCH', `${path}:id/`, (request) => {
    const scene = find(request);
    const { enable, label } = request.body as Partial<Scene>;
    if (label !== undefined) scene.label = label;
    if (enable !== undefined) {
      scene.enable = enable;
      // The flows follow the scene when enable is sent; a new label leaves theirs alone.
      for (const flow of flows.of(request)) if (scene.flow_ids.includes(flow.id)) flow.enable = enable;
    }
    return shown(request, scene);
  });
  server.route('DELETE', `${path}:id/`, (request) => {
    const scene = find(request);
    if (scene.enable) return reply(400, { detail: '请先停用场景' });
    // The scene alone goes; its flows stay in the flows area.
    scenes.splice(scenes.indexOf(scene), 1);
    return reply(204);
  });
  server.post(`${path}:id/clone/`, (request) => {
    const { id: _id, ...scene } = find(request);
    const label = `${scene.label}_复制`;
    // The clone gets flows of its own, so that editing them leaves those of the first scene as
    // they are. It starts switched off, as flows from flows.add do.
    const copies = flows.of(request).filter(({ id }) => scene.flow_ids.includes(id));
    const flow_ids = copies.map((flow) => flows.add(request, `${flow.label}_复制`, flow).id);
    return shown(request, add({ ...scene, label, enable: false, flow_ids }));
  });
  server.post(`${path}:id/unbind/`, (request) => {
    const scene = find(request);
    // Replaced and not changed in place, since the object may be an entry of types or shared with
    // a cloned scene.
    scene.interface = { label: '自定义流程', type: -1 };
    return {};
  });
  // find throws the 404 for an unknown scene; the fields are the same for all scenes.
  server.get(`${path}:id/manual_fields/`, (request) => (find(request) ? flows.manualFields : notFound()));

  // Leaves out the ids of the template flows. The appid of the second route doesn't narrow the
  // list.
  const offered = () => types.map(({ flows: _flows, ...entry }) => entry);
  server.get('/api/kr/interface/', offered);
  server.get('/api/kr/interface/app/:appid/', offered);
  server.get('/api/kr/interface/apps/', () => ({
    results: [
      { key: 'crm@1.0', label: '客户管理系统', description: '读取和更新客户、商机和合同' },
      { key: 'erp@2.1', label: '资源计划系统', description: '订单、库存与采购单据' },
    ],
  }));
  return { scenes, of };
}
