import type { QueryParamValue } from '../../../contracts/query';
import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { ReportDataset } from '../../../contracts/sheet';
import { recordOf } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import type { Spreadsheet } from '../../grid/workbook/Spreadsheet';
import { ZUDazavo } from '../../grid/workbook/ZUDazavo';
import type { DesignHost } from '../contracts';

/** What can be printed: the whole report as it is designed now, or one of its sheets. */
export interface PrintTemplate {
  name: string;
  print: ReportV2Config;
  sheet?: string;
}

/** One set of rows, and what it was asked with. */
export interface PrintData {
  datasets: ReportDataset[];
  askedValues: readonly QueryParamValue[];
}

/** Gives the dialogs that print a report what they need of it. It asks for the rows once. */
export class PrintHost {
  readonly templates: readonly PrintTemplate[];
  private readonly source: Spreadsheet;
  private rows: Promise<PrintData[]> | undefined;

  constructor(private readonly host: DesignHost) {
    const print = withoutPanel(host.spreadSheet.getV2Config());
    this.templates = [
      { name: displayText('整个报表'), print },
      ...print.sheets.map(({ name }) => ({ name, print, sheet: name })),
    ];
    this.source = this.createGrid(h('div').el);
  }

  createGrid(place: HTMLElement, options: Parameters<typeof ZUDazavo>[1] = {}): Spreadsheet {
    const { readRows, serverAddress } = this.host.options;
    const { datasets } = this.host.report;
    const [{ print }] = this.templates as [PrintTemplate];
    const given = { onUpdateData: readRows, serverAddress, mode: 'print', showPreviewToolbar: false, ...options };
    return ZUDazavo(place, given, print, datasets);
  }

  /** With the defaults of the query. After a failure the next one asks again. */
  sheetData(): Promise<PrintData[]> {
    this.rows ??= this.source.readReport().then((data) => [data]);
    this.rows.catch(() => {
      this.rows = undefined;
    });
    return this.rows;
  }

  destroy(): void {
    this.source.destroy();
  }
}

const IN_DIALOG = '2';

/** Its defaults count, but nobody asks for anything else here. */
function withoutPanel(template: ReportV2Config): ReportV2Config {
  const parameters = recordOf(template.parameters);
  const panelStyles = { ...recordOf(parameters.panelStyles), queryStyle: IN_DIALOG };
  return { ...template, parameters: { ...parameters, panelStyles } };
}
