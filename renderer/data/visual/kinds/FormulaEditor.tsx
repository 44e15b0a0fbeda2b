/*
 * Offers a code editor for a formula, with buttons that insert columns and functions at its side
 * and a verdict below it. The parent owns the text: typing goes out through onChange and comes
 * back as value, which is checked again on each render. The buttons write through the editor's
 * handle, and the completion list offers the same columns and functions.
 */
import { autocompletion, type Completion, type CompletionContext } from '@codemirror/autocomplete';
import { Button } from 'antd';
import { useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { DatasheetColumn } from '../../../contracts/data';
import { FORMULA_FUNCTIONS, validateVisualFormulaExpression } from '../../../kernel/stepFormula';
import { fieldIcon } from '../../../shell/ui/data/icons';
import { CodeEditor, type CodeEditorHandle } from '../../../shell/ui/editor/CodeEditor';
import { Setting } from '../../parts/Setting';
import { useDiagnosticText } from '../diagnosticText';

interface FormulaEditorProps {
  value: string;
  fields: readonly DatasheetColumn[];
  onChange(value: string): void;
}

/** Writes a formula, with the fields and functions to choose from beside it. */
export function FormulaEditor({ value, fields, onChange }: FormulaEditorProps) {
  const { t } = useTranslation('pages/visualTable');
  const editor = useRef<CodeEditorHandle>(null);
  // The completion source is built once, so the editor keeps one extension. It reads the columns
  // through this ref, which each render brings up to date; a plain closure would go on offering
  // the first list.
  const known = useRef(fields);
  known.current = fields;
  const completions = useMemo(() => autocompletion({ override: [(context) => complete(context, known.current)] }), []);
  const textOf = useDiagnosticText();
  // Columns are known to a formula by o_name, not by the name shown on the buttons. The rest of
  // the result is worded as a diagnostic for valid formulas too.
  const { valid, ...found } = validateVisualFormulaExpression(
    value,
    fields.map(({ o_name }) => o_name),
  );
  return (
    <div className="yqt-visual-formula">
      <Setting label={t('formula')} note={t('formulaHint')}>
        <CodeEditor
          ref={editor}
          language="text"
          minimal
          height={180}
          value={value}
          extensions={completions}
          onChange={onChange}
        />
        <output data-valid={valid}>{textOf(found)}</output>
      </Setting>
      <div>
        <Setting label={t('fields')}>
          <ul>
            {fields.map(({ o_name, name, data_type }) => (
              <li key={o_name}>
                <Button
                  type="text"
                  size="small"
                  icon={fieldIcon(data_type)}
                  title={name}
                  onClick={() => editor.current?.insert(`\`${o_name}\``)}
                >
                  {name}
                </Button>
              </li>
            ))}
          </ul>
        </Setting>
        <Setting label={t('functions')}>
          <ul>
            {FORMULA_FUNCTIONS.map((name) => (
              <li key={name}>
                <Button
                  type="text"
                  size="small"
                  title={t(`functionHints.${name}`)}
                  onClick={() => editor.current?.insert(`${name}(`)}
                >
                  {name}
                </Button>
              </li>
            ))}
          </ul>
        </Setting>
      </div>
    </div>
  );
}

function complete(context: CompletionContext, fields: readonly DatasheetColumn[]) {
  // Matches an opened backtick with what follows, or a run of letters, digits and underscores in
  // any script. A column name with spaces stays one word once its backtick is typed.
  const word = context.matchBefore(/`[^`]*|[\p{L}\p{N}_]+/u);
  // After a space or an opening bracket there is no word, and so no list.
  if (!word) return null;
  const options: Completion[] = [
    ...fields.map(({ o_name, name }) => ({ label: `\`${o_name}\``, detail: name === o_name ? undefined : name })),
    ...FORMULA_FUNCTIONS.map((name) => ({ label: name, apply: `${name}(`, type: 'function' })),
  ];
  // The choice replaces the text from the start of the word. In SUM(`pri that is position 4, so
  // the typed backtick is replaced and not doubled.
  return { from: word.from, options };
}
