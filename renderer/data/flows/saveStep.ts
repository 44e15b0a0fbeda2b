import isEqual from 'lodash/isEqual';
import type { FlowStep } from '../../contracts/flow';
import type { Json } from '../../contracts/widget';
import { getNodeById, updateNode } from '../../services/flowNode';
import type { RequestOptions } from '../../shell/core/service';
import { i18n } from '../../shell/core/translations';
import { saveChanges } from '../../shell/ui/saving/saveChanges';

/** What people set in a step, with the key of its name; the rest follows from it. */
const OWN: Readonly<Record<string, string>> = {
  label: 'name',
  description: 'remark',
  action: 'tabs.event',
  auth: 'tabs.account',
  params: 'tabs.config',
};

/** Saves what is new in a step against the `known` one. Nothing when a colleague's work in it shall stay. */
export async function saveStep(
  known: FlowStep,
  data: Json,
  options?: Pick<RequestOptions, 'skipErrorMessage'>,
): Promise<FlowStep | undefined> {
  let saved: FlowStep | undefined;
  const partOf = (step: FlowStep): Json => {
    const stored: Json = { ...step, auth: step.auth_id };
    return Object.fromEntries(Object.keys(data).map((name) => [name, stored[name]]));
  };
  await saveChanges<Json>({
    known: partOf(known),
    value: data,
    read: async () => partOf(saved ?? (await getNodeById(known.id, options))),
    async write(changes) {
      saved = await updateNode({ id: known.id, data: changes }, options);
    },
    nameOf: Object.fromEntries(Object.entries(OWN).map(([name, key]) => [name, i18n.t(`pages/flows:${key}`)])),
    isSame: (one, other, name) => !(name in OWN) || isEqual(one, other),
    always: true, // the answer has the fields that the step asks for now
  });
  return saved;
}
