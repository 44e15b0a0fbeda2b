import type { SampleServer } from '../server';

/** The trees from which data sheets are chosen, and the forms beside them. */
export function dataAssetRoutes(server: SampleServer): void {
  const hoursAgo = (hours: number) => new Date(server.now.getTime() - hours * 3_600_000).toISOString();
  const isDemo = server.seed === 'demo';
  const sheetsOf = (organisation: number, names: string[]) =>
    server.areas.biData.datasets
      .filter((sheet) => sheet.organisation === organisation && names.includes(sheet.name))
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

  server.get('/api/yqt/data_asset/my_tree/', ({ organisationId }) =>
    folder(1, '数据中心', {
      subs: [
        folder(11, '销售', { datasheets: sheetsOf(organisationId, ['销售明细', '门店月报']) }),
        folder(12, '供应链', { datasheets: sheetsOf(organisationId, ['库存快照']) }),
      ].filter(({ datasheets }) => datasheets.length),
      subs_sort: ['sub_12', 'sub_11'],
    }),
  );
  server.get('/api/yqt/data_asset/tree/', () =>
    folder(2, '我的数据', {
      datasheets: isDemo ? [{ id: 601, name: '华东客户清单', type: 2, create_time: hoursAgo(60) }] : [],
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
