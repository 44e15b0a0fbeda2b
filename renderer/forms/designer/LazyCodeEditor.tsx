import { Spin } from 'antd';
import { type ComponentProps, lazy, Suspense } from 'react';

const CodeEditor = lazy(() =>
  import('../../shell/ui/editor/CodeEditor').then((part) => ({ default: part.CodeEditor })),
);

/** The code editor is large, so it loads when somebody first needs one. */
export const LazyCodeEditor = (props: ComponentProps<typeof CodeEditor>) => (
  <Suspense fallback={<Spin style={{ display: 'block', height: props.height ?? 240 }} />}>
    <CodeEditor {...props} />
  </Suspense>
);
