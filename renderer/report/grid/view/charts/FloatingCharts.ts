import { h } from '../../../../widgets/base/h';
import { REPORT_PREFIX } from '../../../../widgets/report/dom';
import type { Sheet } from '../Sheet';

export class FloatingCharts {
  readonly layers = [h('div', `${REPORT_PREFIX}-charts`), h('div', `${REPORT_PREFIX}-charts`)];
  constructor(readonly sheet: Sheet) {}
  clear(): void {}
  dropSheet(_name: string): void {}
  renameSheet(_before: string, _name: string): void {}
  showSheet(_name: string): void {}
  scrollTo(_x: number, _y: number): void {}
  select(_id: string | undefined): void {}
  destroy(): void {}
}
