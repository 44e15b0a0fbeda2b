/** The form of a step, by default one with every kind of field: `?step=710402&theme=dark&lang=en&size=200&columns`. */
import '../../../renderer/index.css';
import './flows.css';
import { Button } from 'antd';
import { Suspense, useMemo, useRef, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { createHashRouter, RouterProvider } from 'react-router';
import type { FieldSchema, FlowStep, Verification } from '../../../renderer/contracts/flow';
import { NodeForm, splitFields } from '../../../renderer/data/flows/form/NodeForm';
import type { NodeFormHandle } from '../../../renderer/data/flows/form/types';
import { earlierSteps } from '../../../renderer/data/flows/steps';
import { getNodeById, updateNode, verifyNode } from '../../../renderer/services/flowNode';
import { restoreIdentity } from '../../../renderer/shell/core/identity';
import { ThemeProvider } from '../../../renderer/shell/core/theme';
import { i18n, translationsReady } from '../../../renderer/shell/core/translations';

const query = new URLSearchParams(location.search);
// The token is in session storage before restoreIdentity runs, and both come before verifyNode and
// getNodeById ask the server about steps.
sessionStorage.setItem('token', import.meta.env.VITE_SAMPLE_TOKEN);
await restoreIdentity();
// Written on each load, so without `theme=dark` it stores "false" and a dark choice from an
// earlier visit does not stay.
localStorage.setItem('theme_dark', String(query.get('theme') === 'dark'));
await translationsReady;
await i18n.changeLanguage(query.get('lang') ?? 'zh');

const first = 710401;
const id = Number(query.get('step') ?? 710402);
/**
 * One verification serves twice: its state becomes the status of the earlier step, and the whole
 * result is that step's entry in verify_data below.
 */
const sample = await verifyNode(first);
const before = { ...(await getNodeById(first)), status: sample.state };
const stored = await getNodeById(id);

/** `size` asks for as many text fields, each with a reference. */
const size = Number(query.get('size') ?? 0);
/**
 * With `size=2` the keys are field0 and field1 while the labels count from 1. Each default holds a
 * reference such as {{710401.data[0].大区}}, which points at the earlier step.
 */
const many: FieldSchema[] = Array.from({ length: size }, (_, place) => ({
  key: `field${place}`,
  label: `字段 ${place + 1}`,
  type: 'str',
  default: `第 ${place + 1} 张来自 {{${first}.data[0].大区}}`,
}));

function StepForm() {
  const [step, setStep] = useState<FlowStep>(stored);
  const [opening, setOpening] = useState(1);
  const [saved, setSaved] = useState('');
  const form = useRef<NodeFormHandle>(null);
  const verify_data: Record<string, Verification> = { [first]: sample };
  // The empty dependency list is enough because before, stored, sample and id are module
  // constants, settled before the first render.
  const earlier = useMemo(() => earlierSteps({ nodes: [before, stored], verify_data }, id), []);
  async function save() {
    // No result from validate ends the save here, so the stored step and the text on the page stay
    // as they were.
    const filled = await form.current?.validate();
    if (!filled) return;
    // The labels are split off because they are stored under meta.dyCache, not beside the params.
    // Spreading step.meta keeps its other entries, and the labels come back to the form through
    // its labels prop.
    const { labels, ...data } = filled;
    setStep(await updateNode({ id, data: { ...data, meta: { ...step.meta, dyCache: labels } } }));
    setSaved(JSON.stringify(filled.params, null, 2));
    // A new key mounts a fresh NodeForm, which then starts from the step that updateNode returned
    // instead of from what was typed.
    setOpening(opening + 1);
  }
  return (
    <main>
      <NodeForm
        key={opening}
        ref={form}
        nodeId={id}
        {...(size ? { fields: many, dynamicFields: [] } : splitFields(step))}
        params={step.params}
        labels={step.meta?.dyCache}
        earlier={earlier}
        columns={query.has('columns')}
      />
      <Button type="primary" onClick={() => void save()}>
        保存并重新打开
      </Button>
      <pre>{saved}</pre>
    </main>
  );
}

const router = createHashRouter([{ path: '*', element: <StepForm /> }]);
createRoot(document.getElementById('root')!).render(
  <ThemeProvider>
    <Suspense>
      <RouterProvider router={router} />
    </Suspense>
  </ThemeProvider>,
);
