/*
 * Shows what the flow view holds as the test result of a step: its state, an error if it failed,
 * and its samples beside the data of the chosen one. Output of any shape is first turned into a
 * list, then selected_id picks a sample, which is shown with labels or raw. A click on another
 * sample goes to the session, and the mark moves when the flow view has the new selected_id, not
 * before.
 */
import { Alert, Segmented, Spin } from 'antd';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FieldSchema, FlowStep } from '../../../contracts/flow';
import type { Id, Json } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';
import { sameId } from '../accounts/accountForm';
import { StepState } from '../canvas/StepFace';
import { useFlowSession, useFlowView } from '../designer/useFlow';
import { JsonDataView } from '../JsonDataView';
import { relabel } from '../relabel';
import { findStep, PASSED, SKIPPED, TESTING } from '../steps';
import { useActionFields } from '../useActionFields';

const SAMPLE = '_sample_data_id';
/**
 * One shared array, so that missing fields don't make the memo below run again on every render.
 */
const NO_FIELDS: FieldSchema[] = [];

/** What the last test of a step has given: a list of samples, one of which the later steps are tested with. */
export function TestResult({ step }: { step: FlowStep }) {
  const { t } = useTranslation('pages/flows');
  const session = useFlowSession();
  const result = useFlowView(({ flow }) => flow?.verify_data?.[step.id]);
  // Since that test the step may have got another account.
  const state = useFlowView(({ flow, testing }) =>
    testing.has(step.id) ? TESTING : findStep(flow?.nodes ?? [], step.id)?.status,
  );
  const [view, setView] = useState<'labels' | 'raw'>('labels');
  const [choosing, setChoosing] = useState<Id>();
  const fields = useActionFields(step)?.output_fields ?? NO_FIELDS;

  const output = result?.output;
  // A single output becomes a list of one, null or undefined an empty list. Values such as 0 or
  // false are still samples.
  const samples = Array.isArray(output) ? output : output === undefined || output === null ? [] : [output];
  // Without a matching id the first sample is shown; an empty list leaves this undefined.
  const chosen = samples.find((sample) => sameId(idOf(sample), result?.selected_id)) ?? samples[0];
  // The labelled view leaves out the id, which serves for choosing only. The raw view, and a
  // sample that isn't a record, go through unchanged.
  const shown = useMemo(() => {
    if (view === 'raw' || !isRecord(chosen)) return chosen;
    const { [SAMPLE]: _id, ...sample } = chosen;
    return relabel(sample, fields);
  }, [view, chosen, fields]);

  // Below a long form nobody would see that there is a new result, or none.
  const section = useRef<HTMLElement>(null);
  const wasTesting = useRef(false);
  // Scrolls only when a test ends, not when the panel opens with an old result. The ref remembers
  // the state of the last run and causes no render when it is written.
  useEffect(() => {
    if (wasTesting.current && state !== TESTING) section.current?.scrollIntoView({ block: 'nearest' });
    wasTesting.current = state === TESTING;
  }, [state]);

  // Has to stay below the hooks, which must run in the same order on every render.
  if (!result) return null;
  const isFailed = result.state !== PASSED && result.state !== SKIPPED;
  async function choose(id: Id) {
    // Disables all the samples until the session is done, so two choices can't overlap.
    setChoosing(id);
    await session.chooseSample(step.id, id);
    setChoosing(undefined);
  }
  return (
    <section ref={section} className="yqt-flow-result" aria-label={t('result')}>
      <header>
        <h3>{t('result')}</h3>
        <StepState status={state} />
        <span />
        {samples.length > 0 && (
          <Segmented
            size="small"
            value={view}
            onChange={setView}
            options={[
              { value: 'labels', label: t('asLabels') },
              { value: 'raw', label: t('asJson') },
            ]}
          />
        )}
      </header>
      {isFailed && <Alert type="error" showIcon title={result.message || t('testFailed')} />}
      {samples.length > 0 && (
        <div className="yqt-flow-samples yqt-plain-buttons">
          <ul>
            {samples.map((sample, place) => {
              // A sample without an id takes its place in the list as its key and can't be chosen.
              const id = idOf(sample);
              return (
                <li key={String(id ?? place)}>
                  <button
                    type="button"
                    aria-pressed={sample === chosen}
                    disabled={id === undefined || choosing !== undefined}
                    onClick={() => id !== undefined && void choose(id)}
                  >
                    {t('sample', { number: place + 1 })}
                    {choosing === id && id !== undefined && <Spin size="small" />}
                  </button>
                </li>
              );
            })}
          </ul>
          <JsonDataView title={t('output')} jsonData={shown} />
        </div>
      )}
    </section>
  );
}

const idOf = (sample: Json) => (isRecord(sample) ? (sample[SAMPLE] as Id | undefined) : undefined);
