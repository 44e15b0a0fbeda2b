import { Skeleton } from 'antd';
import { lazy, Suspense } from 'react';

export interface RichTextEditorProps {
  /** Markup; it comes back as it was wherever nobody changed it. */
  value?: string | null;
  onChange?(markup: string): void;
  onBlur?(): void;
  disabled?: boolean;
  placeholder?: string;
  id?: string;
  'aria-label'?: string;
  className?: string;
  /** Keeps a picture and gives its address; by default the server's own store. */
  uploadImage?(file: File): Promise<string>;
}

const Editor = lazy(() => import('./Editor'));

/** Text with looks, lists, tables, links and pictures. The editor loads when the first one is drawn. */
export function RichTextEditor(props: RichTextEditorProps) {
  // In a large form a moving picture would keep the page from drawing what it stands for.
  return (
    <Suspense fallback={<Skeleton title={false} paragraph={{ rows: 4 }} />}>
      <Editor {...props} />
    </Suspense>
  );
}
