/*
 * Edits how the login looks and which policies hold there, and saves all of it together. The
 * settings as read stay untouched in loaded, while edits gather in changes; shown is the two laid
 * over each other and feeds the fields and the style previews. Saving goes through saveChanges,
 * which is given ways to read, join and write the record. After a save the shown values become the
 * loaded ones and the edits are emptied.
 */
import { Input, Radio, Switch } from 'antd';
import { memo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { joinRecords } from '../../../kernel/join';
import { saveLoginSettings } from '../../../services/loginSettings';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { getLoginSettings } from '../../../shell/core/loginSettings';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useLostAnswer } from '../../../shell/ui/saving/lostAnswers';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { useLeftValues } from '../../../shell/ui/saving/useLeftForm';
import { PictureField } from '../PictureField';
import { Section, SettingsPage } from '../SettingsPage';
import { type Appearance, changedFields, type LoginStyle, readAppearance } from './appearance';
import { StyleCard } from './StyleCard';

const LOGO_SIZE = 200;
/**
 * The same name goes to useLostAnswer, useLeftValues and saveChanges, so that they refer to the
 * same record. Change it in one place only.
 */
const RECORD = 'login settings';
const STYLES: LoginStyle[] = ['float', 'fullscreen'];
/**
 * The keys must be fields of Appearance and also parts of translation keys, since the page builds
 * its radio groups from them. A new value needs a text under policies as well.
 */
const POLICIES = { pwdStrategy: [1, 2, 3], accountLock: [1, 2, 3], imageLogin: [1, 2] } as const;

async function readSettings(): Promise<Appearance> {
  const record = await getLoginSettings();
  // Without this a missing record could not be told from a stored one, and defaults might be shown
  // and saved as if they had been read.
  if (!record) throw new Error('The login settings could not be read');
  return readAppearance(record);
}

/** How the login looks, and which rules hold there. */
function AppearancePage() {
  const { t } = useTranslation(['pages/appearance', 'common']);
  const message = useMessage();
  const canEdit = useFeaturePermission().hasFeature(PERMISSIONS.m_appearance.f_appearance_edit);
  const loaded = useLoaded('login', readSettings);
  // Holds only the fields that were edited. An empty object therefore means that the page shows
  // exactly what was read.
  const [changes, setChanges] = useState<Partial<Appearance>>({});
  const { value: before } = loaded;
  // The merge is shallow, so an edit of one background has to carry the other along; the
  // background field spreads shown.backgrounds for that reason.
  const shown = before && { ...before, ...changes };
  // Compares values rather than counting edits, so typing a title and then restoring it leaves
  // nothing to save.
  const changed = before && shown ? changedFields(before, shown) : {};
  const isUnsure = useLostAnswer(RECORD);
  // Works from the latest edits instead of those of this render, so two changes in quick
  // succession are both kept.
  const change = (next: Partial<Appearance>) => setChanges((known) => ({ ...known, ...next }));

  // While the answer to an earlier save is unknown, the page counts as changed even if no field
  // differs, which keeps the save button usable.
  const isChanged = isUnsure || Object.keys(changed).length > 0;
  // The record name is passed only once the settings are read, because before that shown is
  // undefined and there is nothing to keep or to fill in.
  useLeftValues(before && RECORD, { isChanged, read: () => ({ ...shown }), fill: setChanges });

  async function save(): Promise<void> {
    if (!before || !shown) return;
    // A blank title stops the save here. Otherwise it would be stored empty and read back as the
    // default title.
    if (!shown.title.trim()) return void message.warning(t('titleRequired'));
    // Starts as the settings the page knows and is replaced whenever saveChanges calls read, so
    // that write compares with the newest state that was read.
    let latest = before;
    try {
      const stored = await saveChanges<Appearance>({
        record: RECORD,
        known: before,
        value: shown,
        async read() {
          latest = await readSettings();
          return latest;
        },
        partsOf: (settings) => settings,
        // The values to write are laid over the latest settings, and only the difference is sent.
        // If read found a title 'B' and own holds just a new logo, the request has the three logo
        // names and no title, so 'B' survives.
        write: (own) => saveLoginSettings(changedFields(latest, { ...latest, ...own })),
        join: { backgrounds: joinRecords() },
        nameOf: {
          title: t('loginTitle'),
          showLogo: t('logo'),
          logo: t('logo'),
          style: t('style'),
          backgrounds: t('background'),
          ...Object.fromEntries(Object.keys(POLICIES).map((policy) => [policy, t(`policies.${policy}.title`)])),
        },
      });
      // A falsy result means that nothing was stored, so the edits are left in place and no
      // success is reported.
      if (!stored) return;
    } catch {
      return; // the user has been told, and what was changed stays
    }
    // The shown values are made the loaded ones before the edits are dropped, so the fields don't
    // fall back to the old settings while the reload is under way.
    loaded.update(() => shown);
    setChanges({});
    void loaded.reload(); // also for the login of this window
    message.success(t('common:baocunchenggong'));
  }

  return (
    <SettingsPage title={t('title')} loaded={loaded} canEdit={canEdit} isChanged={isChanged} onSave={save}>
      {shown && (
        <>
          <Section title={t('loginTitle')}>
            <Input
              aria-label={t('loginTitle')}
              maxLength={50}
              disabled={!canEdit}
              value={shown.title}
              onChange={({ target }) => change({ title: target.value })}
            />
          </Section>
          <Section
            title={t('logo')}
            hint={
              <Switch
                aria-label={t('showLogo')}
                disabled={!canEdit}
                checkedChildren={t('shown')}
                unCheckedChildren={t('hidden')}
                checked={shown.showLogo}
                onChange={(showLogo) => change({ showLogo })}
              />
            }
          >
            <PictureField
              label={t('logo')}
              hint={t('logoHint')}
              disabled={!canEdit}
              least={{ size: LOGO_SIZE, message: t('logochicunbuzu') }}
              value={shown.logo}
              onChange={(logo) => change({ logo })}
            />
          </Section>
          <Section title={t('style')} hint={t('styleHint')}>
            <div className="yqt-login-styles" role="radiogroup" aria-label={t('style')}>
              {STYLES.map((style) => (
                <StyleCard
                  key={style}
                  {...{ style, shown }}
                  disabled={!canEdit}
                  name={t(`styles.${style}`)}
                  onSelect={() => change({ style })}
                />
              ))}
            </div>
          </Section>
          <Section title={t('background')} hint={t('backgroundHint', { style: t(`styles.${shown.style}`) })}>
            <PictureField
              key={shown.style}
              label={t('background')}
              hint={t('pictureHint')}
              disabled={!canEdit}
              value={shown.backgrounds[shown.style]}
              onChange={(picture) => change({ backgrounds: { ...shown.backgrounds, [shown.style]: picture } })}
            />
          </Section>
          {(Object.keys(POLICIES) as (keyof typeof POLICIES)[]).map((policy) => (
            <Section key={policy} title={t(`policies.${policy}.title`)}>
              <Radio.Group
                vertical
                aria-label={t(`policies.${policy}.title`)}
                disabled={!canEdit}
                value={shown[policy]}
                onChange={({ target }) => change({ [policy]: target.value })}
                options={POLICIES[policy].map((value) => ({ value, label: t(`policies.${policy}.${value as 1}`) }))}
              />
            </Section>
          ))}
        </>
      )}
    </SettingsPage>
  );
}
export default memo(AppearancePage);
