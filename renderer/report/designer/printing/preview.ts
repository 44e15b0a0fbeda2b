import type { Id } from '../../../contracts/widget';
import type { DesignHost } from '../contracts';
import { openPreviewDialog, type PreviewSettings, templateControl, usualParts } from './previewDialog';

interface ChosenTemplate extends PreviewSettings {
  template?: Id;
}

/** Shows the report, or one of its sheets, as it will be printed. */
export const openPreview = (host: DesignHost): void =>
  openPreviewDialog<ChosenTemplate>(host, {
    title: '按模板预览',
    rows: (printing) => [{ key: 'template', label: '打印模板', control: templateControl(printing) }],
    value: usualParts,
    template: ({ template }, { templates }) => templates[Number(template ?? -1)],
  });
