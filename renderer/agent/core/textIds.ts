const IDS = [
  'run_id',
  'conversation_id',
  'step_id',
  'parent_step_id',
  'sub_step_id',
  'manager_step_id',
  'final_step_id',
  'handoff_id',
  'call_id',
  'tool_call_id',
  'activity_id',
] as const;

/** Some servers number their records; a conversation tells all of them apart by texts. */
export function withTextIds<Value extends object>(record: Value): Value {
  const ids = record as Record<string, unknown>;
  const numbered = IDS.filter((name) => typeof ids[name] === 'number');
  return numbered.length
    ? { ...record, ...Object.fromEntries(numbered.map((name) => [name, String(ids[name])])) }
    : record;
}
