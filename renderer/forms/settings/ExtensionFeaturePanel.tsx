/*
 * Lets an author move between the AI, approval and validation settings of a form, with one panel
 * open at a time. The schema is the source of what the panels show: their records are read from
 * it, an edit goes up through a callback, and the owner's new schema brings the next records. The
 * only state kept here is which panel is open, so an edit outlives a switch of panels once it is
 * in the schema.
 */
import { AuditOutlined, RobotOutlined, SafetyCertificateOutlined } from '@ant-design/icons';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormSchema } from '../../contracts/form';
import { AiSettingsPanel } from './AiSettingsPanel';
import { ApprovalSettingsPanel } from './ApprovalSettingsPanel';
import {
  type AiSettings,
  type ApprovalSettings,
  collectValidationFields,
  getAiSettings,
  getApprovalSettings,
  getValidationSettings,
  type ValidationSettings,
} from './records';
import { ValidationSettingsPanel } from './ValidationSettingsPanel';
import './settings.css';

interface ExtensionFeaturePanelProps {
  schema: FormSchema;
  /** Each `on…Change` puts the record into the schema, each `onSave…` stores it with the form. */
  onAiChange(settings: AiSettings): void;
  onSaveAi(settings: AiSettings): void;
  onApprovalChange(settings: ApprovalSettings): void;
  onSaveApproval(settings: ApprovalSettings): void;
  onValidationChange(settings: ValidationSettings): void;
  onSaveValidation(settings: ValidationSettings): void;
  /**
   * One flag serves all three panels, so a save begun in one also shows on the button of the
   * others.
   */
  saving: boolean;
  /** What is open at first. */
  start?: Feature;
}

/**
 * `as const` keeps the keys as literals, from which `Feature` is derived. Each key also picks its
 * menu text, such as `extension.ai`. A new entry needs its own branch in `<main>` as well, or its
 * button would open an empty page.
 */
const FEATURES = [
  { key: 'ai', icon: <RobotOutlined /> },
  { key: 'approval', icon: <AuditOutlined /> },
  { key: 'validation', icon: <SafetyCertificateOutlined /> },
] as const;

export type Feature = (typeof FEATURES)[number]['key'];

/** What a form does around its records. */
export function ExtensionFeaturePanel({ schema, saving, start = 'ai', ...on }: ExtensionFeaturePanelProps) {
  const { t } = useTranslation('pages/formDesigner');
  // `start` counts for the first render only; changing it later does not move an open panel.
  const [feature, setFeature] = useState<Feature>(start);
  // The records are read again only when `schema` is another object, so an edit has to arrive as a
  // new schema. One changed in place would leave the old settings on the screen.
  const records = useMemo(
    () => ({
      ai: getAiSettings(schema),
      approval: getApprovalSettings(schema),
      validation: getValidationSettings(schema),
      fields: collectValidationFields(schema),
    }),
    [schema],
  );
  return (
    <div className="sb-extensions">
      <nav aria-label={t('extension.menu')}>
        {FEATURES.map(({ key, icon }) => (
          <button key={key} type="button" aria-current={key === feature || undefined} onClick={() => setFeature(key)}>
            {icon}
            {t(`extension.${key}`)}
          </button>
        ))}
      </nav>
      <main>
        {feature === 'ai' && (
          <AiSettingsPanel settings={records.ai} onChange={on.onAiChange} onSave={on.onSaveAi} saving={saving} />
        )}
        {feature === 'approval' && (
          <ApprovalSettingsPanel
            settings={records.approval}
            onChange={on.onApprovalChange}
            onSave={on.onSaveApproval}
            saving={saving}
          />
        )}
        {feature === 'validation' && (
          <ValidationSettingsPanel
            settings={records.validation}
            fields={records.fields}
            onChange={on.onValidationChange}
            onSave={on.onSaveValidation}
            saving={saving}
          />
        )}
      </main>
    </div>
  );
}
