import { useFormContext } from '../form/FieldHost';
import { referenceLabel, shortLabel, stepOf } from './label';

/** A reference between the words: the step's number and title, and what is taken of its output. */
export function ReferenceChip({ path }: { path: string }) {
  const { t, host } = useFormContext();
  const step = stepOf(path, host.earlier);
  const label = referenceLabel(path, step);
  const icon = step?.icon && <img src={step.icon} alt="" />;
  return (
    <span
      className={`yqt-reference ${step ? '' : 'yqt-reference-gone'}`}
      title={step ? label : t('stepGone', { path })}
      data-path={path}
    >
      {icon}
      {step ? shortLabel(label) : t('goneReference', { path: shortLabel(path) })}
    </span>
  );
}
