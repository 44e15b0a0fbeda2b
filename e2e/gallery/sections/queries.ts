/*
 * Builds the query gallery section, in which each sample puts one query widget into the holder it
 * is handed. Everything is fed from sample server data: the parameter settings come from one
 * stored report, and the option rows come from the sales orders table. The factory sets the widget
 * language once and prepares a single result list that the page, phone and dialog samples share,
 * while each sample asks for its own copy of the settings. Most builders then create a widget,
 * hand it its settings and rows, and return something that can be destroyed.
 */
import type { DashboardConfig } from '../../../renderer/contracts/dashboard';
import type { QueryParam } from '../../../renderer/contracts/query';
import { LMSelect, lmSearchPanel, moblieToolbarPanelParams, pagePanelParams } from '../../../renderer/query';
import { AddApiDataSet, CustomDatasetDialog, lmSearchManage } from '../../../renderer/query/designer';
import { setLang } from '../../../renderer/query/texts';
import { LmButton } from '../../../renderer/widgets/button/LmButton';
import { parameterQueries, samplePlans } from '../../../sample-server/data/reports/parameterQuery';
import { tables } from '../../../sample-server/data/tables';
import { salesOrders } from '../../../sample-server/data/tables/orders';
import type { Say, SectionFactory } from '../section';

const columns = salesOrders.columns.map(({ name }) => name);
/**
 * Table rows are plain arrays, so each value is paired with the column name at the same position.
 * The dates depend on the moment of the call, since the table is given the current time.
 */
const rows = () =>
  [...salesOrders.rows(new Date())].map((row) => Object.fromEntries(columns.map((column, at) => [column, row[at]])));

/** What 9022 has, in the language of the gallery. */
function configOf(styles: object) {
  // The stored setting is a module-wide object, so it is cloned on each call. A panel that changes
  // its settings then leaves the other samples as they were.
  const { paramsConfig } = structuredClone(parameterQueries[0]!.setting as DashboardConfig);
  // The sample's styles are spread last and win over the stored ones, while panel styles it does
  // not name stay in force.
  return { ...paramsConfig, panelStyles: { ...paramsConfig.panelStyles, ...styles } };
}
const paramsOf = (): QueryParam[] => configOf({}).paramsManagement!.paramsConfig;

/**
 * Names count from 1 and values from 0: the first option is "A.b 1" with value 0, the last "A.b
 * 10000" with value 9999.
 */
const tenThousand = Array.from({ length: 10_000 }, (_, place) => ({ name: `A.b ${place + 1}`, value: place }));

export const queries: SectionFactory = (say: Say) => {
  // The texts take the language of the page at the time the section is made, so this comes before
  // any sample is built.
  setLang(document.documentElement.lang);
  const results = [{ id: salesOrders.id, name: salesOrders.name, response_data: rows() }];
  // Stands in for a slow query: the promise handed back to the submit event settles after one
  // second.
  const answer = () => new Promise((resolve) => setTimeout(resolve, 1000));

  const onPage = (styles: object, width: number) => (holder: HTMLElement) => {
    const box = document.createElement('div');
    // The mere presence of the key decides, not its value. The sample with position '2' gets a row
    // 520px high, and those without the key get a column whose height is left to its content.
    const isLeft = 'position' in styles;
    const flexDirection = isLeft ? 'row' : 'column';
    Object.assign(box.style, { display: 'flex', flexDirection, width: `${width}px`, height: isLeft ? '520px' : '' });
    holder.append(box);
    const panel = new pagePanelParams();
    panel.on('submit', answer);
    box.append(panel.el);
    panel.show(configOf(styles));
    panel.setSheetData(results);
    return { destroy: () => panel.destroy() };
  };

  return {
    id: 'query',
    title: say('查询面板', 'Query panels'),
    samples: [
      { label: say('页面上方', 'Above the page'), wide: true, build: onPage({}, 1200) },
      { label: say('窄', 'Narrow'), wide: true, build: onPage({}, 760) },
      {
        label: say('深色底', 'Dark ground'),
        wide: true,
        build: onPage({ panelBackground: '#1f2a44', bgColor: '#e8590c', color: '#fff' }, 1200),
      },
      { label: say('页面左侧', 'Beside the page'), build: onPage({ position: '2' }, 320) },
      {
        label: say('手机', 'Phone'),
        build(holder) {
          const box = document.createElement('div');
          Object.assign(box.style, { position: 'relative', width: '390px', height: '720px', overflow: 'hidden' });
          box.style.border = '1px solid var(--lm-color-border)';
          holder.append(box);
          // The strip takes a function instead of a settings object, so every call it makes yields
          // a fresh clone.
          const strip = new moblieToolbarPanelParams(() => configOf({}), true);
          box.append(strip.el);
          strip.show();
          strip.setSheetData(results);
          strip.changePage(2, 5);
          return strip;
        },
      },
      {
        label: say('弹框', 'Dialog'),
        build(holder) {
          // Plans are stored as JSON text and are parsed here. Their place in the list, from 0,
          // serves as the id.
          const plans = samplePlans(new Date()).map(({ plan_name: name, plan }, id) => ({
            id,
            name,
            plan: JSON.parse(plan),
          }));
          const dialog = new lmSearchPanel(paramsOf(), plans);
          dialog.setSheetData(results);
          // Any action on a plan is confirmed at once, with the current time in milliseconds as
          // the result. Nothing is stored, so a rebuilt sample starts again from the sample plans.
          dialog.on('query-plan', (_plan, _action, done) => done(Date.now()));
          new LmButton(holder, { children: say('查询', 'Query'), onClick: () => dialog.show() });
          return dialog;
        },
      },
      {
        label: say('一万个选项', '10,000 options'),
        build: (holder) => new LMSelect(holder, { options: tenThousand, inputWrapperCss: { width: '240px' } }),
      },
      {
        label: say('数据集', 'Datasets'),
        build(holder) {
          const dataList = tables.map(({ id, name }) => ({ id, name }));
          // The dataset chosen beforehand is given by name, not by id.
          const picker = new CustomDatasetDialog({ dataList, select: [salesOrders.name] });
          const apis = new AddApiDataSet({ apiConfig: { url: location.origin } });
          new LmButton(holder, { children: picker.getTitle(), onClick: () => picker.show() });
          new LmButton(holder, { children: say('接口', 'Services'), onClick: () => apis.show() });
          return picker;
        },
      },
      {
        label: say('设计', 'Designer'),
        build(holder) {
          const box = document.createElement('div');
          box.style.width = '420px';
          holder.append(box);
          const manager = lmSearchManage(box);
          // Name and value are both the column name. The order date gets type 1, quantity and
          // amount get type 2, and any other column gets 3.
          const fields = columns.map((name) => ({
            name,
            value: name,
            data_type: name === '下单日期' ? 1 : ['数量', '金额'].includes(name) ? 2 : 3,
          }));
          manager.setColumns(fields);
          manager.setDatasetParams([{ name: '大区', value: '大区', type: 1 }]);
          manager.setSheetList([{ name: salesOrders.name, value: salesOrders.id }]);
          // The loader ignores which sheet is asked for and answers with the same columns and the
          // one parameter.
          manager.setSheetData(async () => ({ columns: fields, params: [{ name: '大区', value: '大区' }] }));
          manager.setData(configOf({ isOpen: true }));
          return manager;
        },
      },
    ],
  };
};
