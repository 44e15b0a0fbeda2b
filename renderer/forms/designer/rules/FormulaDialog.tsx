/*
 * Lets an author put together a formula from typed text and from buttons for fields, functions and
 * signs. The dialog owns the list of tokens, while the editor inside it owns the caret and the
 * text that isn't a token yet. The editor publishes a function through a shared ref, and the
 * dialog calls it on confirming so that unfinished typing is included. A formula that can't be
 * completed keeps the dialog open with a warning; otherwise the tokens and the reaction built from
 * them go to the caller before the dialog closes.
 */
import { type KeyboardEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ReactionRule } from '../../../contracts/form';
import { feedback } from '../../../shell/core/feedback';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { FORM_TEXTS } from '../../render/context';
import { formulaFunctions } from '../../render/reactions/functions';
import type { FormulaFieldOption } from './fields';
import {
  buildFormulaReaction,
  completeFormula,
  type FormulaToken,
  fieldToken,
  printFormula,
  tokenizeFormula,
  tokensOfTyping,
} from './formula';
import { WIDE_DIALOG } from './QuickLinkageDialog';
import './rules.css';

interface FormulaDialogProps {
  open: boolean;
  initialTokens: readonly FormulaToken[];
  formulaFieldOptions: readonly FormulaFieldOption[];
  onClose(): void;
  /**
   * Receives both forms of the result: the tokens for editing the formula again, and the reaction
   * that computes it.
   */
  onOk(tokens: FormulaToken[], reaction: ReactionRule | undefined): void;
}

/** A value that is computed from other fields. */
export function FormulaDialog({ open, initialTokens, formulaFieldOptions, onClose, onOk }: FormulaDialogProps) {
  const { t } = useTranslation('pages/formDesigner');
  const [tokens, setTokens] = useState<FormulaToken[]>([]);
  const [wasOpen, setWasOpen] = useState(false);
  // Compares with the previous render to notice opening and closing. The starting tokens are
  // copied only on opening, so a parent that passes a new array on each render can't overwrite
  // edits. Setting state during render is allowed here because the condition is false again on the
  // next pass.
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) setTokens([...initialTokens]);
  }
  // Filled by the editor while it renders. Until the editor has done so, confirming falls back to
  // the plain tokens.
  const finish = useRef<() => FormulaToken[]>(undefined);
  return (
    <BasicModal
      {...WIDE_DIALOG}
      open={open}
      title={t('setting.reaction_formula_title')}
      onCancel={onClose}
      onOk={() => {
        const all = completeFormula(finish.current?.() ?? tokens); // with what is still being typed
        // Returning here leaves the dialog and its tokens as they are, so the author can go on.
        if (!all) return void feedback?.message.warning(t('formula.incomplete'));
        onOk(all, buildFormulaReaction(all, formulaFieldOptions));
        onClose();
      }}
    >
      <FormulaEditor tokens={tokens} fields={formulaFieldOptions} finish={finish} onChange={setTokens} />
    </BasicModal>
  );
}

/**
 * Each sign is run through the tokenizer both for its button label and on insertion, so an entry
 * must be something that the tokenizer understands.
 */
const SIGNS = ['+', '-', '*', '/', '(', ')', ',', '===', '!==', '>', '<', '>=', '<=', '&&', '||', '!'];
/**
 * Passed along when typed text is turned into tokens, so that function names can be recognised.
 */
const FUNCTION_NAMES = formulaFunctions.map(({ name }) => name);
/**
 * Sets the order of the headings. A function whose group isn't listed here gets no button, though
 * its name is still known when typed.
 */
const GROUPS = ['number', 'logic', 'text', 'date'] as const;

interface FormulaEditorProps {
  tokens: readonly FormulaToken[];
  fields: readonly FormulaFieldOption[];
  finish: { current?: () => FormulaToken[] };
  onChange(tokens: FormulaToken[]): void;
}

/** The formula as a line of pieces with a caret between them. */
function FormulaEditor({ tokens, fields, finish, onChange }: FormulaEditorProps) {
  const { t } = useTranslation('pages/formDesigner');
  const { t: functionText } = useTranslation(FORM_TEXTS);
  const input = useRef<HTMLInputElement>(null);
  // Text in the input that has not become tokens yet. It belongs at the caret and is part of the
  // preview.
  const [typed, setTyped] = useState('');
  const [caret, setCaret] = useState<number>();
  // An undefined caret means the end of the line, wherever that is. The limit covers lists that
  // became shorter: a caret of 5 with 3 tokens counts as 3.
  const place = Math.min(caret ?? tokens.length, tokens.length);

  // Puts the typed text at the caret, followed by the added pieces, without changing the list.
  // With a and + before the caret, 3 typed and a closing bracket added, the result is a, +, 3 and
  // the bracket. Typing is thus never dropped when a button is clicked.
  const withTyped = (added: readonly FormulaToken[] = []) =>
    tokens.toSpliced(place, 0, ...tokensOfTyping(typed, FUNCTION_NAMES, fields), ...added);
  // Set again on each render, so the dialog calls a function that sees the current tokens, text
  // and caret.
  finish.current = withTyped;
  function insert(added: readonly FormulaToken[] = []) {
    const next = withTyped(added);
    // Moves the caret by the number of pieces gained: from place 1 in a list of 2 that grows to 4,
    // it goes to 3, right behind the new pieces.
    setCaret(place + next.length - tokens.length);
    setTyped('');
    onChange(next);
    // A click on a button takes the focus away, and this gives it back so that typing can go on.
    input.current?.focus();
  }

  function pressed(event: KeyboardEvent<HTMLInputElement>) {
    // While an input method is composing, Enter and the arrows belong to it, for example to accept
    // a Chinese word.
    if (event.nativeEvent.isComposing) return;
    const { key } = event;
    // Tab is taken over only if there is text to turn into pieces. Otherwise it moves the focus as
    // usual, so the keyboard isn't caught in the input. Preventing the default also keeps Enter
    // from acting outside the line.
    if (key === 'Enter' || (key === 'Tab' && typed)) {
      event.preventDefault();
      return insert();
    }
    // With text in the input the remaining keys edit that text. They work on the pieces only once
    // it is empty.
    if (typed) return;
    const moves: Record<string, () => void> = {
      Backspace() {
        if (place === 0) return;
        onChange(tokens.toSpliced(place - 1, 1));
        setCaret(place - 1);
      },
      // The caret stays where it is, and the next piece moves up to it. At the end of the line
      // there is nothing to remove.
      Delete: () => onChange(tokens.toSpliced(place, 1)),
      ArrowLeft: () => setCaret(Math.max(0, place - 1)),
      // Arriving at the end stores undefined and not a number: with 3 tokens and the caret at 2,
      // the next step is the end. The caret then stays there when pieces are added.
      ArrowRight: () => setCaret(place + 1 >= tokens.length ? undefined : place + 1),
      Home: () => setCaret(0),
      End: () => setCaret(undefined),
    };
    const move = moves[key];
    if (!move) return;
    event.preventDefault();
    move();
  }

  // The index counts through the whole line, also for the pieces after the input, which is why
  // their call adds the place. Pieces are left out of the Tab order, since the arrow keys already
  // move between them.
  const piece = (token: FormulaToken, index: number) => (
    <button
      key={index}
      type="button"
      tabIndex={-1}
      className={`sb-formula-token is-${token.type}`}
      onClick={(event) => {
        // The surrounding line handles clicks as well; this click is dealt with completely here.
        event.stopPropagation();
        setCaret(index + 1);
        input.current?.focus();
      }}
    >
      {token.label}
    </button>
  );
  // Sorts the fields into two headings, numbers and all others, so each field appears once.
  const isNumeric = ({ type }: FormulaFieldOption) => type === 'number';
  // An empty list gives false, which React doesn't draw, so no heading stands without fields.
  const fieldGroup = (title: string, options: readonly FormulaFieldOption[]) =>
    options.length > 0 && (
      <>
        <h4>{title}</h4>
        {options.map((field) => (
          <button key={field.value} type="button" title={field.value} onClick={() => insert([fieldToken(field)])}>
            {field.label}
          </button>
        ))}
      </>
    );
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a click beside the pieces leads to the input */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the input is reached with the keyboard anyway */}
      <div className="sb-formula-line" onClick={() => input.current?.focus()}>
        {tokens.slice(0, place).map(piece)}
        <input
          key="input"
          ref={input}
          // biome-ignore lint/a11y/noAutofocus: the dialog is there to type into it
          autoFocus
          aria-label={t('formula.input')}
          placeholder={tokens.length ? undefined : t('formula.hint')}
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
          onKeyDown={pressed}
        />
        {tokens.slice(place).map((token, index) => piece(token, place + index))}
      </div>
      <code className="sb-formula-preview">{printFormula(withTyped())}</code>
      <div className="sb-formula-choices">
        <section>
          {fieldGroup(t('formula.numbers'), fields.filter(isNumeric))}
          {fieldGroup(
            t('formula.others'),
            fields.filter((field) => !isNumeric(field)),
          )}
        </section>
        <section>
          {GROUPS.map((group) => (
            <div key={group}>
              <h4>{t(`formula.group.${group}`)}</h4>
              {formulaFunctions
                .filter((entry) => entry.group === group)
                .map(({ name, example }) => (
                  <button
                    key={name}
                    type="button"
                    title={functionText(`fn.${name}`, { defaultValue: name })}
                    onClick={() => insert(tokenizeFormula(`$fn.${name}(`))}
                  >
                    {example} <small>{functionText(`fn.${name}`, { defaultValue: name })}</small>
                  </button>
                ))}
            </div>
          ))}
        </section>
        <section>
          <h4>{t('formula.signs')}</h4>
          <div className="is-signs">
            {SIGNS.map((sign) => (
              <button key={sign} type="button" onClick={() => insert(tokenizeFormula(sign))}>
                {tokenizeFormula(sign)[0]?.label}
              </button>
            ))}
          </div>
        </section>
      </div>
    </>
  );
}
