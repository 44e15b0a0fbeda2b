/*
 * Opens the dialog for link settings and prints what it returns. The dialog's requests are
 * answered in the browser: loading this module replaces window.fetch for the whole page, with
 * fixed answers by path. The replacement is in place before LinksPage can render.
 */
import { Button } from 'antd';
import { useRef, useState } from 'react';
import type { PenetrationConfig } from '../../../renderer/contracts/dashboard';
import { PenetrationDialog, type PenetrationDialogHandle } from '../../../renderer/portal';
import { reports } from '../../../sample-server/data/reports';

const list = reports.map(({ id, name, type }) => ({ id, name, type, version: 2 }));

/** What the sample server answers; there is none behind the gallery. */
const answers: Record<string, unknown> = {
  '/api/yqt/report/simplelist/': list,
  '/api/yqt/user/simple_list/': [{ id: 104, name: '赵敏', report_set: [9001, 9003] }],
  '/api/yqt/form/my_list/': [{ id: 701, name: '差旅报销单' }],
  '/api/yqt/form/701/': { id: 701, config: { properties: { user: { title: '申请人' }, amount: { title: '金额' } } } },
};
/**
 * The real fetch is kept before it is replaced, since a call to window.fetch inside the
 * replacement would call itself.
 */
const ask = window.fetch;
window.fetch = async (request, options) => {
  // Building a Request accepts a string, a URL or a Request and resolves a relative address, so
  // the pathname can be read in each case.
  const { pathname } = new URL(new Request(request, options).url);
  const report = reports.find(({ id }) => pathname === `/api/yqt/report/${id}/`);
  const answer = answers[pathname] ?? report;
  // Fixed answers come first, then a single report by id, as in /api/yqt/report/9001/. Other paths
  // under /api/ get a 404 with an empty object, and everything else goes to the real fetch.
  if (answer) return Response.json(answer);
  return pathname.startsWith('/api/') ? Response.json({}, { status: 404 }) : ask(request, options);
};

const fields = ['大区', '城市', '产品类别'].map((name) => ({ name, value: name }));

/** The settings of a link, and what they make of it. */
export function LinksPage() {
  const dialog = useRef<PenetrationDialogHandle>(null);
  // The last submitted link is spread into the next call of show, so the dialog reopens with it;
  // the columns and controls come after it and replace any it holds.
  const [link, setLink] = useState<PenetrationConfig>();
  const controls = [{ name: '下单日期', value: 'dates' }];
  return (
    <div style={{ padding: 24 }}>
      <Button onClick={() => dialog.current?.show({ ...link, columnsList: fields, filterChartData: controls }, true)}>
        跳转设置
      </Button>
      <pre>{JSON.stringify(link, null, 2)}</pre>
      <PenetrationDialog ref={dialog} onSubmit={setLink} />
    </div>
  );
}
