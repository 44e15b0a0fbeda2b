/*
 * Draws the button that exports the open document and reports the outcome as a message. The export
 * code is loaded on a click, so the page doesn't carry it from the start.
 */
import { FileWordOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useTranslation } from 'react-i18next';
import { feedback } from '../../../shell/core/feedback';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import type { DocumentSurface } from '../DocumentSurface';

interface ExportButtonProps {
  /**
   * A function, so that the surface is looked up after the import has finished and not at the last
   * render.
   */
  surface(): DocumentSurface | undefined;
  /** Of the file. */
  name: string;
  className?: string;
}

/** Saves the document for word processors, and tells what it lacks. */
export function ExportButton({ surface, name, className }: ExportButtonProps) {
  const { t } = useTranslation('pages/analysisDocument');
  const [isBusy, run] = useSingleRun(async () => {
    // A failed import, an absent document and a failed export all end in the catch: an Error shows
    // its own message, anything else a general one.
    try {
      const { exportDocument } = await import('./exportDocument');
      const opened = surface();
      if (!opened) throw new Error(t('notLoaded'));
      const missing = await exportDocument(opened, name);
      if (missing) feedback?.message.warning(t('missing', { count: missing }));
      else feedback?.message.success(t('exported'));
    } catch (error) {
      feedback?.message.error(error instanceof Error ? error.message : t('notExported'));
    }
  });
  return (
    <Button size="small" icon={<FileWordOutlined />} loading={isBusy} className={className} onClick={() => void run()}>
      {t('export')}
    </Button>
  );
}
