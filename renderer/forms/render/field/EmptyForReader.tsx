/*
 * Tells the reader which fields stay empty because their state is marked unknown. A selector
 * reduces the form's state to one text of titles, so a change in the store draws the notice again
 * only if that text differs. The same text drives the effect that keeps the focused control in
 * view when the notice appears or grows.
 */
import { Alert } from 'antd';
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { listText } from '../../../shell/core/translations';
import { useRenderContext } from '../context';
import { isHidden } from '../isHidden';
import { flatSchemaOf } from '../schema/flat';
import { flatKeyOf, parsePath, readPath } from '../schema/paths';
import type { FormState } from '../store';

/** The fields that nobody can compute here, since what they need is hidden from this reader. */
function emptyFields(state: FormState): string {
  const flat = flatSchemaOf(state.schema);
  const unknown = Object.keys(state.states).filter((key) => state.states[key]!.isUnknown === true);
  const titles = unknown.flatMap((key) => {
    const path = parsePath(key);
    const field = flat[flatKeyOf(path)]?.schema;
    // Only an empty string counts as empty: 0, false, null or a missing value names no field.
    const isEmpty = field && readPath(state.values, path) === '' && !isHidden(state, field, flatKeyOf(path), path);
    return isEmpty ? String(field.title || path.at(-1)) : [];
  });
  // The same column in two rows gives its title twice, and the set keeps one.
  return listText([...new Set(titles)]);
}

export function EmptyForReader() {
  const { engine, t } = useRenderContext();
  const fields = useStore(engine.store, emptyFields);
  useEffect(() => {
    const typedIn = document.activeElement?.closest('.fr-fields') && document.activeElement;
    if (fields && typedIn) typedIn.scrollIntoView({ block: 'nearest' }); // from behind this
  }, [fields]);
  return (
    fields && <Alert className="fr-empty-for-reader" type="info" showIcon title={t('unseen_sources', { fields })} />
  );
}
