/*
 * Draws a row of step buttons with a progress bar and a text below it. Each mark follows from the
 * step's place beside the present index and from the failed keys, and a click only hands the key
 * to the page. No state is kept here: another step shows as present once the page passes a new
 * index.
 */
import { CheckOutlined, ExclamationOutlined } from '@ant-design/icons';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import '../plainButtons.css';
import './form.css';

interface StepBarProps {
  steps: { key: string; title: ReactNode; disabled?: boolean }[];
  /**
   * Counts from 0: with 1 of 4 steps the bar stands at 50% and the text gets 2 and 4.
   */
  current: number;
  /** The last step that can be opened; without it that is the present one. */
  reached?: number;
  /** Keys of the steps with mistakes. */
  failed: string[];
  onChange(key: string): void;
}

/** Where the user is in a wizard. Steps that lie behind can be opened again. */
export function StepBar({ steps, current, reached = current, failed, onChange }: StepBarProps) {
  const { t } = useTranslation('common');
  const statusOf = (key: string, index: number) => {
    // Asked first, so that a mistake shows on the present step too; `aria-current` goes by the
    // index and stays there.
    if (failed.includes(key)) return 'error';
    if (index === current) return 'active';
    return index < current ? 'done' : undefined;
  };
  return (
    <div className="yqt-steps yqt-plain-buttons">
      <ol>
        {steps.map(({ key, title, disabled }, index) => {
          const status = statusOf(key, index);
          // The larger of both counts, so a `reached` of 0 with a `current` of 2 still leaves
          // steps 0 to 2 open.
          return (
            <li key={key} data-step={status} aria-current={index === current ? 'step' : undefined}>
              <button
                type="button"
                disabled={disabled || index > Math.max(reached, current)}
                onClick={() => onChange(key)}
              >
                <span className="yqt-step-mark">
                  {status === 'done' && <CheckOutlined />}
                  {status === 'error' && <ExclamationOutlined />}
                  {status !== 'done' && status !== 'error' && index + 1}
                </span>
                {title}
              </button>
            </li>
          );
        })}
      </ol>
      <div className="yqt-steps-progress">
        <span style={{ width: `${((current + 1) / steps.length) * 100}%` }} />
      </div>
      <small>{t('dijibu', { current: current + 1, total: steps.length })}</small>
    </div>
  );
}
