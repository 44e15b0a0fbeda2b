import { LinkOutlined } from '@ant-design/icons';
import { createContext, type HTMLAttributes, type Ref, useContext } from 'react';
import { useTranslation } from 'react-i18next';
import { splitDefinition } from './references';
import './indicators.css';

/** The present names of the indicators, by id: one that was renamed shows so wherever it is named. */
export const IndicatorNames = createContext<ReadonlyMap<string, string>>(new Map());

interface ReferenceChipProps extends HTMLAttributes<HTMLSpanElement> {
  id: string;
  name: string;
  ref?: Ref<HTMLSpanElement>;
}

export function ReferenceChip({ id, name, children, ...rest }: ReferenceChipProps) {
  const { t } = useTranslation('caliber');
  const shown = useContext(IndicatorNames).get(id) ?? name;
  return (
    <span {...rest} className="yqt-caliber-ref" contentEditable={false} title={t('reference', { name: shown })}>
      <LinkOutlined />
      {shown}
      {children}
    </span>
  );
}

/** A stored definition with chips for the indicators that it names. */
export function Definition({ text }: { text: string }) {
  return splitDefinition(text).map((part, place) =>
    typeof part === 'string' ? part : <ReferenceChip key={place} id={part.id} name={part.name} />,
  );
}
