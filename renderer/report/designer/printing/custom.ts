/*
 * Opens the preview dialog with paper settings that start from those of the current sheet. What
 * the author enters is turned into print options for the preview, and the template is the host's
 * first one.
 */
import type { DesignHost, Row } from '../contracts';
import { type PaperSettings, paperRows, paperSettings, printOptions, refusePaper } from '../toolbar/dialogs/paper';
import { openPreviewDialog, type PreviewSettings, usualParts } from './previewDialog';

type CustomPrint = PaperSettings & PreviewSettings;

/** Prints the report this once on other paper than its sheets say. */
export function openCustomPrint(host: DesignHost): void {
  // Serves twice: as the starting values and as the base for the changed options.
  const known = host.spreadSheet.sheet.data.printOptions;
  openPreviewDialog<CustomPrint>(host, {
    title: '自定义打印',
    rows: () => paperRows as unknown as readonly Row<CustomPrint>[],
    value: { ...paperSettings(known), ...usualParts },
    template: (_, { templates }) => templates[0],
    settings: (value) => printOptions(known, value, value),
    refuse: refusePaper,
  });
}
