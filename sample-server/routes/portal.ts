import type { Target } from '../permissions/targets';
import type { SampleServer } from '../server';

interface PortalEntry {
  id: number;
  name: string;
  /** 1 analysis, 2 spreadsheet report, 3 form, 4 link. */
  type: 1 | 2 | 3 | 4;
  pc_show: boolean;
  mobile_show: boolean;
  create_time: string;
}

interface PortalFolder {
  id: number;
  name: string;
  default_expand: boolean;
  create_time: string;
  subs: PortalFolder[];
  items: PortalEntry[];
  subs_sort: string[];
}

export interface PortalControl {
  homepages: Pick<PortalEntry, 'id' | 'name' | 'type'>[];
  root: PortalFolder;
  /** What of the portal rights can be given to. */
  targets(organisation: number): Target[];
}

/** What the organisation has published for all of its people. */
export function portalRoutes(server: SampleServer): PortalControl {
  const isDemo = server.seed === 'demo';
  const time = (days: number) => new Date(server.now.getTime() - days * 86_400_000).toISOString();
  const entry = (id: number, name: string, type: PortalEntry['type'], shown: Partial<PortalEntry> = {}) => ({
    ...{ id, name, type, pc_show: true, mobile_show: true, create_time: time(400 - id) },
    ...shown,
  });
  const folder = (id: number, name: string, content: Partial<PortalFolder>): PortalFolder => ({
    ...{ id, name, default_expand: true, create_time: time(400 - id), subs: [], items: [], subs_sort: [] },
    ...content,
  });
  const sales = folder(31, '经营分析', {
    subs: [
      folder(32, '销售', { items: [entry(321, '区域销售分析', 1), entry(322, '门店月报', 2, { pc_show: false })] }),
    ],
    items: [entry(311, '经营驾驶舱', 1), entry(312, '应收账款账龄', 2)],
    subs_sort: ['311', 'sub_32'],
  });
  const office = folder(33, '办公', { items: [entry(331, '差旅报销单', 3), entry(332, '公司网站', 4)] });
  const control: PortalControl = {
    homepages: isDemo ? [{ id: 301, name: '集团首页', type: 1 }] : [],
    root: folder(30, '数据门户', { subs: isDemo ? [sales, office] : [] }),
    targets: (organisation) => [
      ...pagesOf(organisation).map((page) => toTarget(page, null)),
      ...targetsIn(rootOf(organisation), null),
    ],
  };
  const emptyRoot = folder(30, '数据门户', {});
  const pagesOf = (organisation: number) => (organisation === 1 ? control.homepages : []);
  const rootOf = (organisation: number) => (organisation === 1 ? control.root : emptyRoot);

  server.get('/api/yqt/portal/homepage/', ({ organisationId }) => pagesOf(organisationId));
  server.get('/api/yqt/portal/folder/tree/', ({ organisationId }) => rootOf(organisationId));
  return control;
}

const toTarget = (
  { id, name, type, pc_show, mobile_show }: Pick<PortalEntry, 'id' | 'name' | 'type'> & Partial<PortalEntry>,
  parentId: number | null,
): Target => ({
  ...{ id, name, nodeType: 'resource', isRoot: false, parentId },
  metadata: { type, pcShow: pc_show, mobileShow: mobile_show },
});

function targetsIn({ id, name, subs, items }: PortalFolder, parentId: number | null): Target[] {
  return [
    { id, name, nodeType: 'folder', isRoot: parentId === null, parentId },
    ...items.map((item) => toTarget(item, id)),
    ...subs.flatMap((one) => targetsIn(one, id)),
  ];
}
