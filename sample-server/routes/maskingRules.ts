/*
 * Keeps masking rules in memory and serves routes to list, add, change and delete them. The `demo`
 * seed starts with four rules, any other seed with none. The caller gets the very array that the
 * routes work on, so they change it in place and whoever holds it sees the change.
 */
import { notFound, reply } from '../http';
import type { SampleServer } from '../server';

interface MaskingRule {
  id: number;
  name: string;
  algorithm: 0 | 1;
  keep_prefix: number;
  keep_suffix: number;
  replace_char: string;
  replace_value: string;
  show_full_on_hover: boolean;
  user: string;
  update_time: string;
}

/** How confidential values are shown to those who may see a column only masked. */
export function maskingRuleRoutes(server: SampleServer): { rules: MaskingRule[] } {
  const time = (days: number) => new Date(server.now.getTime() - days * 86_400_000).toISOString();
  const first = {
    algorithm: 0,
    replace_char: '*',
    replace_value: '',
    show_full_on_hover: false,
    user: '林清',
  } as const;
  const rules: MaskingRule[] =
    server.seed === 'demo'
      ? [
          { ...first, id: 1, name: '手机号', keep_prefix: 3, keep_suffix: 4, update_time: time(40) },
          { ...first, id: 2, name: '身份证号', keep_prefix: 6, keep_suffix: 2, update_time: time(30) },
          {
            ...first,
            id: 3,
            name: '姓名',
            keep_prefix: 1,
            keep_suffix: 0,
            show_full_on_hover: true,
            update_time: time(9),
          },
          {
            ...first,
            ...{ id: 4, name: '商业机密', algorithm: 1, keep_prefix: 0, keep_suffix: 0, replace_char: '' },
            replace_value: '已隐藏',
            update_time: time(2),
          },
        ]
      : [];
  // Starts above the sample ids, so the first added rule gets 11. It never goes back, so the id of
  // a deleted rule is not used again.
  let lastId = 10;
  // Path parameters are strings and ids are numbers, so both are compared as strings.
  const find = (id: unknown) => rules.find((rule) => String(rule.id) === String(id));

  server.get('/api/yqt/masking_rule/', () => rules);
  server.post('/api/yqt/masking_rule/', ({ body, account }) => {
    if (!String(body.name ?? '').trim()) return reply(400, { detail: '请填写名称' });
    lastId += 1;
    // The server's own fields follow the body and win over fields of the same name in it.
    const rule = { ...body, id: lastId, user: account.name, update_time: new Date().toISOString() };
    rules.push(rule as unknown as MaskingRule);
    return rule;
  });
  server.route('PATCH', '/api/yqt/masking_rule/:id/', ({ params, body, account }) => {
    const rule = find(params.id);
    if (!rule) return notFound();
    // Fields that the body leaves out keep their values; the id stays whatever the body says.
    return Object.assign(rule, body, { id: rule.id, user: account.name, update_time: new Date().toISOString() });
  });
  server.route('DELETE', '/api/yqt/masking_rule/:id/', ({ params }) => {
    const rule = find(params.id);
    if (!rule) return notFound();
    rules.splice(rules.indexOf(rule), 1);
    return {};
  });
  return { rules };
}
