/*
 * Puts the agent's questions to the user one at a time and sends all answers together. Each change
 * goes through `answer`, which writes both the state and a draft kept under the interaction's id,
 * so the two stay equal. Choosing a single option, pressing Enter or using the step buttons leads
 * to `moveTo`, and the layout effect then carries the focus along. `respond` sends the answers, or
 * none if the user declines or cancels, and clears the draft once that has succeeded.
 */
import { CloseOutlined, QuestionCircleOutlined } from '@ant-design/icons';
import { Button, Checkbox, Input, Radio } from 'antd';
import { type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { feedback } from '../../../shell/core/feedback';
import { type Answers, getDraft } from '../../composer/drafts';
import { useChatContext } from '../../core/ChatProvider';
import { optionValue, toOption } from '../../core/interactions';
import type { InteractionAction, InteractionAnswer, Question } from '../../core/types';
import { ownText } from '../message/ownText';
import { PanelButton } from '../SidePanel';
import { type InteractionPanelProps, useInteractions } from './useWaitingItems';
import { WaitingCard } from './WaitingCard';

/** What the agent asks. */
export function InlineQuestion() {
  return useInteractions('question').map(({ key, ...panel }) => <QuestionPanel key={key} {...panel} />);
}

/**
 * One shared value for a question without an answer yet; it is read and never changed.
 */
const UNTOUCHED = { values: [], text: '' };

/**
 * Only a submission carries answers; declining or cancelling sends an empty record, whatever was
 * typed. Text is trimmed here and not while typing, so " blue " stays as written in the field and
 * goes out as "blue".
 */
export function answerPayload(action: InteractionAction, answers: Answers): InteractionAnswer {
  if (action !== 'submitted') return { action, answers: {} };
  const given = Object.entries(answers).map(([id, { values, text }]) => [id, { values, text: text.trim() }]);
  return { action, answers: Object.fromEntries(given) };
}

export function QuestionPanel({ interaction, position, total }: InteractionPanelProps) {
  const { t } = useTranslation('components/agentChat');
  const { manager } = useChatContext();
  const questions = interaction.payload?.questions ?? [];
  // What is written here waits like a begun message while another conversation is on show.
  const [draft] = useState(() => getDraft('question', interaction.interaction_id));
  const [answers, setAnswers] = useState<Answers>(draft.content.answers ?? {});
  const [active, setActive] = useState(0);
  const [pressed, setPressed] = useState<InteractionAction>();
  const group = useRef<HTMLFieldSetElement>(null);
  // Set by `moveTo` alone, so the first drawing of the panel does not take the focus from wherever
  // the user is typing.
  const hasMoved = useRef(false);
  // A ref, since the key handler sets it and `choose` reads it within the same key press, before
  // any new render.
  const byArrow = useRef(false);

  const question = questions[active];
  const isLast = active === questions.length - 1;
  const isBusy = Boolean(interaction.submitting);
  const isAnswerable = !interaction.status || interaction.status === 'pending';
  const isAnswered = ({ id }: Question) => Boolean(answers[id]?.values.length || answers[id]?.text.trim());
  // Index of the first required question without an answer, or -1. With three questions and only
  // the second required and empty it is 1, which keeps the submit button disabled; blanks alone do
  // not count as an answer.
  const missing = questions.findIndex((entry) => entry.required && !isAnswered(entry));

  // The keyboard goes along to the next question.
  useLayoutEffect(() => {
    if (hasMoved.current) group.current?.querySelector<HTMLElement>('input:checked, input, textarea')?.focus();
    hasMoved.current = false;
  }, [active]);

  function moveTo(index: number) {
    hasMoved.current = true;
    setActive(index);
  }

  // Replaces the whole entry of one question and leaves the others, so callers must pass both
  // `values` and `text`.
  function answer({ id }: Question, given: Answers[string]) {
    const next = { ...answers, [id]: given };
    draft.change({ answers: next });
    setAnswers(next);
  }

  // With several options allowed, the user's own text stays beside the ticks. With a single one it
  // is emptied, the counterpart of what `write` does to the option.
  function setValues(asked: Question, values: string[]) {
    answer(asked, { values, text: asked.multi_select ? (answers[asked.id]?.text ?? '') : '' });
  }

  // A click on the first of three questions stores the value and goes on to the second; on the
  // last question the panel stays, so submitting remains a separate step.
  function choose(chosen: Question, value: string) {
    setValues(chosen, [value]);
    // Arrow keys only walk the options.
    if (!isLast && !byArrow.current) moveTo(active + 1);
  }

  // For a single choice, typing "other" drops the chosen option, while blank text leaves it as it
  // is.
  function write(asked: Question, text: string) {
    // An answer of one's own stands in place of a single option.
    const values = asked.multi_select || !text.trim() ? (answers[asked.id]?.values ?? []) : [];
    answer(asked, { values, text });
  }

  async function respond(action: InteractionAction) {
    if (isBusy) return;
    setPressed(action);
    try {
      await manager.respondInteraction(interaction, answerPayload(action, answers));
      // Runs only after the manager has accepted the answer; after a failure the draft stays, and
      // with it what the user wrote.
      draft.clear();
    } catch (error) {
      const reason = error instanceof Error && ownText(error.message, t);
      feedback?.message.error(reason || t('chat.userQuestion.submitFailed'));
    }
  }

  // Runs in the capture phase, so `byArrow` is set before the radio button reports its change to
  // `choose`. A pointer press resets it, else a click after an arrow key would not move on.
  const followKeys = (event: KeyboardEvent) => {
    byArrow.current = event.key.startsWith('Arrow');
    // Shift+Enter still makes a new line, and an Enter that confirms an input method's composition
    // is not taken as "next".
    const isEnter = event.key === 'Enter' && !event.shiftKey && !event.nativeEvent.isComposing;
    if (!isEnter || !question || !isAnswered(question) || isLast) return;
    event.preventDefault(); // else the next question's text begins with an empty line
    moveTo(active + 1);
  };
  const given = (question && answers[question.id]) || UNTOUCHED;

  return (
    <WaitingCard
      icon={<QuestionCircleOutlined aria-hidden />}
      title={question?.header || t('xuyaoninbuchong')}
      position={position}
      total={total}
      error={interaction.submitError}
      actions={
        <>
          {questions.length > 1 && (
            <span className="chat-sdk-question-steps">
              <Button type="text" disabled={active === 0} onClick={() => moveTo(active - 1)}>
                {t('shangyiti')}
              </Button>
              <span aria-live="polite">{`${active + 1} / ${questions.length}`}</span>
              <Button type="text" disabled={isLast} onClick={() => moveTo(active + 1)}>
                {t('xiayiti')}
              </Button>
            </span>
          )}
          <Button
            type="text"
            disabled={!isAnswerable}
            loading={isBusy && pressed === 'declined'}
            onClick={() => void respond('declined')}
          >
            {t('zanbuhuida')}
          </Button>
          <Button
            type="primary"
            disabled={!isAnswerable || missing >= 0}
            loading={isBusy && pressed === 'submitted'}
            onClick={() => void respond('submitted')}
          >
            {t('tijiao')}
          </Button>
        </>
      }
    >
      <span className="chat-sdk-waiting-close">
        <PanelButton label={t('quxiaotiwen')} icon={<CloseOutlined />} onClick={() => void respond('cancelled')} />
      </span>
      {question && (
        <fieldset
          ref={group}
          className="chat-sdk-question"
          disabled={!isAnswerable || isBusy}
          onKeyDownCapture={followKeys}
          onPointerDownCapture={() => {
            byArrow.current = false;
          }}
        >
          <legend>
            {question.question}
            {question.required && <span className="chat-sdk-required">{t('bida')}</span>}
          </legend>
          <Options question={question} values={given.values} onChoose={choose} onTick={setValues} />
          {question.allow_free_text && (
            <Input.TextArea
              value={given.text}
              placeholder={t('chat.userQuestion.otherPlaceholder')}
              aria-label={t('chat.userQuestion.otherPlaceholder')}
              autoSize={{ minRows: 1, maxRows: 4 }}
              onChange={({ target }) => write(question, target.value)}
            />
          )}
        </fieldset>
      )}
    </WaitingCard>
  );
}

interface OptionsProps {
  question: Question;
  values: string[];
  onChoose(question: Question, value: string): void;
  onTick(question: Question, values: string[]): void;
}

/**
 * Draws nothing for a question without options, which leaves the text field if free text is
 * allowed. Ticks report the whole new list through `onTick`, a radio button its one value through
 * `onChoose`, which may also move on.
 */
function Options({ question, values, onChoose, onTick }: OptionsProps) {
  if (!question.options?.length) return null;
  const options = question.options.map(toOption).map((option) => ({
    value: optionValue(option),
    label: (
      <>
        {option.label}
        {option.description && <small>{option.description}</small>}
      </>
    ),
  }));
  if (question.multi_select) {
    return <Checkbox.Group options={options} value={values} onChange={(next) => onTick(question, next)} />;
  }
  // `null` keeps the group controlled with nothing chosen, so the option clears when the user's
  // own text takes its place.
  return (
    <Radio.Group
      options={options}
      value={values[0] ?? null}
      onChange={({ target }) => onChoose(question, target.value)}
    />
  );
}
