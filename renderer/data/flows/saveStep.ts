import isEqual from 'lodash/isEqual';
import type { FlowStep } from '../../contracts/flow';
import type { Json } from '../../contracts/widget';
import { type Join, joinRecords, joinWhole } from '../../kernel/join';
import type { TextKey } from '../../locales/texts';
import { getNodeById, updateNode } from '../../services/flowNode';
import type { RequestOptions } from '../../shell/core/service';
import { i18n } from '../../shell/core/translations';
import { saveChanges } from '../../shell/ui/saving/saveChanges';
import { drivesOthers } from './form/values';

/** What people set in a step, with the key of its name; the rest follows from it. */
const OWN: Readonly<Record<string, TextKey<'pages/flows'>>> = {
  label: 'name',
  description: 'remark',
  action: 'tabs.event',
  auth: 'tabs.account',
  params: 'tabs.config',
};

/** What other fields follow from makes the whole configuration one decision. */
function joinParams({ input_fields = [], dynamic_fields = [] }: FlowStep): Join<Json> {
  const fields = [...input_fields, ...dynamic_fields];
  const join = joinRecords<Json>({ nameOf: (name) => fields.find(({ key }) => key === name)?.label ?? name });
  return (before = {}, own = {}, theirs = {}) => {
    const isDriven = fields.some(
      (field) => drivesOthers(field) && [own, theirs].some((one) => !isEqual(one[field.key], before[field.key])),
    );
    return isDriven ? joinWhole(before, own, theirs) : join(before, own, theirs);
  };
}

/**
 * Saves what is new in a step against the `known` one. Gives the step as the server has it now, but for the values that its
 * form doesn't show since a colleague has saved them meanwhile. Nothing when his work in it shall stay.
 */
export async function saveStep(
  known: FlowStep,
  data: Json,
  options?: Pick<RequestOptions, 'skipErrorMessage'>,
): Promise<FlowStep | undefined> {
  let saved: FlowStep | undefined;
  const partsOf = (step: FlowStep): Json => {
    const stored: Json = { ...step, auth: step.auth_id };
    return Object.fromEntries(Object.keys(data).map((name) => [name, stored[name]]));
  };
  const kept = await saveChanges<Json, FlowStep>({
    record: `step ${known.id}`,
    known: partsOf(known),
    value: data,
    read: () => getNodeById(known.id, options),
    partsOf,
    async write(changes) {
      saved = await updateNode({ id: known.id, data: changes }, options);
      return saved;
    },
    nameOf: Object.fromEntries(Object.entries(OWN).map(([name, key]) => [name, i18n.t(`pages/flows:${key}`)])),
    join: { params: joinParams(known) as Join<unknown> },
    isSame: (one, other, name) => !(name in OWN) || isEqual(one, other),
    always: true, // the answer has the fields that the step asks for now
  });
  return saved && kept && { ...saved, ...('params' in data && { params: kept.params as Json }) };
}
