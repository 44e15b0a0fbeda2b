import type { FieldSchema, FlowStep } from '../../contracts/flow';
import type { Id } from '../../contracts/widget';
import { getInfoAPI } from '../../services/action';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';

interface ActionFields {
  input_fields?: FieldSchema[];
  output_fields?: FieldSchema[];
}

function read(subject: Id): Promise<ActionFields> {
  const [api = '', action = ''] = String(subject).split('\n');
  return getInfoAPI<ActionFields>({ api, action });
}

/** What people call the inputs and outputs of a step's action. Undefined while that is being read. */
export const useActionFields = (step: Pick<FlowStep, 'api' | 'action'> | undefined) =>
  useLoaded(step?.api ? `${step.api}\n${step.action}` : undefined, read).value;
