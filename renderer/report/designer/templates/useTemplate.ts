/*
 * Previews a template in a dialog and brings it into the open report. `openTemplate` shows the
 * dialog with its buttons disabled, reads the template, draws it in a grid of its own and only
 * then enables the buttons. A click asks first if content would be replaced, then goes through
 * `applyTemplate`, which changes the host. Preview and use share the one template that was read.
 */
import './templates.css';
import type { ReportDatasetEntry } from '../../../contracts/sheet';
import type { Id } from '../../../contracts/widget';
import { recordsIn } from '../../../kernel/records';
import { getTemplate } from '../../../services/spreadsheetTemplates';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import { LmButton } from '../../../widgets/button/LmButton';
import { LmMessage } from '../../../widgets/message/LmMessage';
import { LmModal } from '../../../widgets/modal/LmModal';
import type { Spreadsheet } from '../../grid/workbook/Spreadsheet';
import { ZUDazavo } from '../../grid/workbook/ZUDazavo';
import { compatible } from '../../template/upgrade';
import type { DesignHost } from '../contracts';
import { openDialog } from '../openDialog';
import { appendTemplate } from './append';

export type UseMode = 'replace' | 'append';

interface DesignerData {
  config: unknown;
  data: unknown;
}

/** Begins with a template in place of the open report, or puts its sheets behind the others. Each is one step of undo. */
export function applyTemplate(host: DesignHost, { config, data }: DesignerData, mode: UseMode): void {
  const datasets = recordsIn(data) as unknown as ReportDatasetEntry[];
  if (mode === 'replace') {
    host.replace(config, datasets);
    return;
  }
  const { spreadSheet, report } = host;
  // Joining works on the sheets of both configs, so the template's goes through `compatible`
  // first; a replacing config is handed to the host as it came.
  const template = { config: compatible(config, { dataArray: datasets }), datasets };
  const joined = appendTemplate({ config: spreadSheet.getV2Config(), datasets: report.datasets }, template);
  spreadSheet.history.run(() => {
    host.replace(joined.config, [...joined.datasets]);
    // `firstSheet` belongs to the joined config, so the sheet can be selected only after the
    // replacement.
    spreadSheet.selectSheet(joined.firstSheet);
  });
}

/**
 * A single dataset makes the report count as filled, even when no cell has content.
 */
const isEmpty = ({ spreadSheet, report }: DesignHost): boolean =>
  report.datasets.length === 0 && spreadSheet.datas.every((data) => data.contentRange().eri === 0);

/** The next save writes over the report. */
const mayReplace = (host: DesignHost): Promise<boolean> =>
  isEmpty(host)
    ? Promise.resolve(true)
    : new Promise((resolve) => {
        LmModal.confirm({
          title: displayText('替换当前报表'),
          content: displayText('当前报表的内容将被模板替换，保存后无法找回。是否继续？'),
          centered: true,
          onOk: () => resolve(true),
          // Cancelling resolves too, so `use` just stops and the template stays open for another
          // choice.
          onCancel: () => resolve(false),
        });
      });

/** Shows a template with its own rows. `used` hears when the author has begun with it. */
export function openTemplate(host: DesignHost, { id, name }: { id: Id; name: string }, used: () => void): void {
  const place = h('div', 'lm-report-template-sheet').innerText(displayText('加载中...')).el;
  const bar = h('div', 'lm-report-template-bar').el;
  let grid: Spreadsheet | undefined;
  let template: DesignerData | undefined;
  const use = async (mode: UseMode) => {
    // Appending overwrites nothing and needs no question.
    if (!template || (mode === 'replace' && !(await mayReplace(host)))) return;
    try {
      applyTemplate(host, template, mode);
    } catch (error) {
      console.error(error);
      LmMessage.error(displayText('模板无法使用'));
      // The dialog stays open and `used` hears nothing, as the author has not begun with the
      // template.
      return;
    }
    modal.close();
    used();
  };
  const buttons = [
    new LmButton(bar, { children: displayText('追加到当前报表'), disabled: true, onClick: () => void use('append') }),
    new LmButton(bar, {
      type: 'primary',
      children: displayText('替换当前报表'),
      disabled: true,
      onClick: () => void use('replace'),
    }),
  ];
  const modal = openDialog({
    title: name || '预览并使用',
    width: 'min(92vw, 1180px)',
    content: place,
    footer: bar,
    // Closed before the template arrived, there is no grid yet, but the buttons are there from the
    // start.
    closed: () => {
      grid?.destroy();
      for (const button of buttons) button.destroy();
    },
  });
  getTemplate(id).then(
    ({ config, data }) => {
      // The dialog may be closed while the template is read. A grid made then would never be
      // destroyed, since `closed` has already run.
      if (!place.isConnected) return;
      template = { config, data };
      place.replaceChildren();
      const { serverAddress } = host.options;
      const options = { mode: 'read', renderArrow: false, serverAddress, permissions: { print: false, export: false } };
      grid = ZUDazavo(place, options, config, recordsIn(data) as unknown as ReportDatasetEntry[]);
      void grid.open();
      for (const button of buttons) button.setDisabled(false);
    },
    (error) => {
      console.error(error);
      place.textContent = displayText('模板读取失败');
    },
  );
}
