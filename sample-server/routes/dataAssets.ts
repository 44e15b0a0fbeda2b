import type { SampleServer } from '../server';

interface Folder {
  id: number;
  name: string;
  /** Stands inside the folder of this name. */
  parent?: string;
}

const FOLDERS: Folder[] = [
  { id: 11, name: '销售' },
  { id: 12, name: '供应链' },
  { id: 13, name: '项目' },
  { id: 14, name: '生产' },
  { id: 102, name: '历史项目', parent: '项目' }, // beside the sheet with the same id: the two count for themselves
];

/** The trees from which data sheets are chosen, and the forms beside them. */
export function dataAssetRoutes(server: SampleServer): void {
  const hoursAgo = (hours: number) => new Date(server.now.getTime() - hours * 3_600_000).toISOString();
  const isDemo = server.seed === 'demo';
  const sheetsOf = (organisation: number, mine: boolean, folder?: string) =>
    server.store
      .tables(organisation)
      .filter((table) => Boolean(table.mine) === mine && (mine || table.folder === folder))
      .map(({ id, name }, index) => ({ id, name, type: 1, create_time: hoursAgo(900 - index) }));
  const folder = (id: number, name: string, more: object = {}) => ({
    id,
    name,
    create_time: hoursAgo(1000 - id),
    subs: [],
    subs_sort: [],
    datasheets: [],
    ...more,
  });
  const foldersIn = (organisation: number, parent?: string): ReturnType<typeof folder>[] =>
    FOLDERS.filter((entry) => entry.parent === parent)
      .map(({ id, name }) =>
        folder(id, name, { subs: foldersIn(organisation, name), datasheets: sheetsOf(organisation, false, name) }),
      )
      .filter(({ id, subs, datasheets }) => subs.length || datasheets.length || (isDemo && id === 102));

  server.get('/api/yqt/data_asset/my_tree/', ({ organisationId }) =>
    folder(1, '数据中心', { subs: foldersIn(organisationId), subs_sort: ['sub_12', 'sub_11'] }),
  );
  server.get('/api/yqt/data_asset/tree/', ({ organisationId }) =>
    folder(2, '我的数据', {
      datasheets: [
        ...(isDemo ? [{ id: 601, name: '华东客户清单', type: 2, create_time: hoursAgo(60) }] : []),
        ...sheetsOf(organisationId, true),
      ],
    }),
  );
  server.get('/api/yqt/form/my_list/', () => ({
    results: isDemo
      ? [
          { id: 701, name: '差旅报销单', create_time: hoursAgo(700) },
          { id: 702, name: '设备点检表', create_time: hoursAgo(300) },
        ]
      : [],
  }));
}
