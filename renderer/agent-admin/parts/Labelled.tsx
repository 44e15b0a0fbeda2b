import type { ReactNode } from 'react';
import './parts.css';

interface LabelledProps {
  label: ReactNode;
  isRequired?: boolean;
  /** The control stands before its label, as switches do. */
  isInline?: boolean;
  /** The control. */
  children: ReactNode;
}

/** A control with its label, outside a form. */
export function Labelled({ label, isRequired, isInline, children }: LabelledProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is its child
    <label className={isInline ? 'yqt-admin-inline' : 'yqt-admin-labelled'}>
      {isInline && children}
      <span>
        {label}
        {isRequired && <em aria-hidden> *</em>}
      </span>
      {!isInline && children}
    </label>
  );
}
