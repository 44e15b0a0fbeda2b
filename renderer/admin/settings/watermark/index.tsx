/*
 * Edits the organisation's watermark with a live preview and chooses the folders, sheets and users
 * it applies to. read loads the record and the three trees together; edits of settings gather in
 * changes and a new choice of scope in ticked, both laid over what is known. Saving turns the
 * ticks into id lists, has saveChanges compare them with the stored state, writes the record, and
 * only then binds the three lists to its id. As the binding can fail after the record is stored,
 * isIncomplete remembers that it has to be repeated.
 */
import { Alert, Form } from 'antd';
import { memo, useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import { joinValues } from '../../../kernel/join';
import { getDataAssetMyTree } from '../../../services/dataAsset';
import { getPortalFolderTree } from '../../../services/portal';
import {
  getDefaultWatermark,
  partialUpdateWatermark,
  setPortalWatermark,
  setPublicsheetWatermark,
  setUserWatermark,
  setWatermark,
  type Watermark,
} from '../../../services/watermarks';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { StyledDynamicForm } from '../../../shell/ui/form/StyledDynamicForm';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { readPeople } from '../../../shell/ui/organisation/people';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { useLeftValues } from '../../../shell/ui/saving/useLeftForm';
import { getUserDisplayLabel } from '../../../shell/ui/userName';
import { NWatermark } from '../../../shell/ui/watermark/NWatermark';
import { formatWatermarkConfig } from '../../../shell/ui/watermark/watermarkConfig';
import { Section, SettingsPage } from '../SettingsPage';
import { PICTURE, type WatermarkSettings as Settings, TEXT, watermarkFields } from './fields';
import { ScopePicker } from './ScopePicker';
import { keysOf, portalTree, type Scope, scopeOf, sheetTree, userNodes } from './scope';
import './watermark.css';

/**
 * Names this record both for the values left behind and for the save, so the two have to agree.
 */
const RECORD = 'watermark';

/**
 * Serves as the default and also as the list of settings: reading a record and naming its fields
 * both go through these keys. A setting missing here would be dropped when a record is read.
 */
const NEW: Settings = {
  enabled: false,
  watermark_type: TEXT,
  // biome-ignore lint/suspicious/noTemplateCurlyInString: the places for name and number of the reader
  content: '${realName} ${phone}',
  ...{ font_family: 'Arial', font_size: 12, font_color: '#000000' },
  ...{ font_bold: false, font_italic: false, font_underline: false },
  ...{ angle: 45, opacity: 0.3, cell_row: 200, cell_col: 200, image: '' },
};

/** The settings of a record, with the usual value for all that is missing. */
function settingsOf(record: Partial<Watermark> | null): Settings {
  // With no record at all the page starts from a ready text watermark.
  if (!record) return NEW;
  // A record with gaps is treated differently from none: { enabled: true } becomes a picture
  // watermark with blank content, but still gets font size 12 from NEW.
  const known = { ...NEW, enabled: false, content: '', watermark_type: PICTURE };
  const names = Object.keys(NEW) as (keyof Settings)[];
  // ?? replaces only null and undefined, so an angle of 0, a switch that is off and the type TEXT,
  // which is 0, are kept.
  return Object.fromEntries(names.map((name) => [name, record[name] ?? known[name]])) as unknown as Settings;
}

/**
 * The parts of the scope; sorting, joining, naming and the check for an empty scope all run over
 * this list.
 */
const LISTS = ['portal_ids', 'sheet_ids', 'user_ids'] as const;

/** The lists of a scope in one order, so that they can be compared. */
const inOrder = (scope: Partial<Scope> | undefined): Scope =>
  Object.fromEntries(LISTS.map((name) => [name, (scope?.[name] ?? []).toSorted(byText)])) as unknown as Scope;
/**
 * Ids can be numbers or text, so they are compared as text. That puts 10 before 9, which does no
 * harm: the order only has to be the same on both sides.
 */
const byText = (one: Id, other: Id) => String(one).localeCompare(String(other));

/** All that the page needs: without one of the trees, saving would take the watermark from what stands there. */
async function read() {
  const [record, portal, sheets, users] = await Promise.all([
    getDefaultWatermark(),
    getPortalFolderTree({ manage: 1 }),
    getDataAssetMyTree(),
    readPeople(),
  ]);
  const trees = {
    portal: portalTree(portal),
    sheets: sheetTree(sheets),
    users: userNodes(users, getUserDisplayLabel),
  };
  // Without a record the scope is undefined, which gives no ticked keys, and the id stays
  // undefined, by which write knows that one may have to be made.
  const scope = record?.scope;
  return { id: record?.id, settings: settingsOf(record), scope, trees, keys: keysOf(scope, trees) };
}

/** Stores what was changed, and the scope as a whole: only the lists that were changed are in there. */
async function write(known: Id | undefined, settings: Settings, changes: Partial<Settings & Scope>) {
  const record = await getDefaultWatermark(); // a colleague may have made it meanwhile
  // The lists just read are the ground and the changed ones replace them; the rest are settings.
  // With { angle: 90, user_ids: [13] } over a stored folder 101, the scope becomes folder 101, no
  // sheets and user 13, and changed holds the angle alone.
  const { portal_ids, sheet_ids, user_ids, ...changed } = { ...inOrder(record?.scope), ...changes };
  const scope = { portal_ids, sheet_ids, user_ids };
  // The id the page already has comes first; the one just read helps when the page was opened
  // before a watermark existed.
  const id = known ?? record?.id;
  if (id !== undefined) {
    // Sends only the changed settings, so others that were stored meanwhile are not overwritten.
    await partialUpdateWatermark(id, { ...changed, scope });
    return { id, scope };
  }
  // A new record has nothing to fall back on, so it gets all settings and not just the changed
  // ones.
  const made = await setWatermark({ name: '默认水印配置', ...settings, image: settings.image ?? '', scope });
  // The bindings need the id, so there is no going on without it.
  if (made?.id === undefined) throw new Error('The server has given the new watermark no id');
  return { id: made.id, scope };
}

/**
 * Sends all three lists, empty ones too. Promise.all fails with the first failure while the other
 * calls may still succeed, so a failed binding can be half done.
 */
const bind = ({ id: watermark_id, scope }: { id: Id; scope: Scope }) =>
  Promise.all([
    setPortalWatermark({ ids: scope.portal_ids, watermark_id }),
    setPublicsheetWatermark({ ids: scope.sheet_ids, watermark_id }),
    setUserWatermark({ ids: scope.user_ids, watermark_id }),
  ]);

/** The organisation's own watermark, and what it lies over. */
function WatermarkPage() {
  const { t } = useTranslation(['pages/watermark', 'common']);
  const message = useMessage();
  const canEdit = useFeaturePermission().hasFeature(PERMISSIONS.m_watermark.f_watermark_edit);
  const loaded = useLoaded('watermark', read);
  const { value: known, update } = loaded;
  const [form] = Form.useForm<Settings>();
  const [changes, setChanges] = useState<Partial<Settings>>({});
  // Undefined until a choice is confirmed. An empty list is something else: the user has unticked
  // everything.
  const [ticked, setTicked] = useState<string[]>();
  /** A binding has failed: the next save sends all of them again. */
  const [isIncomplete, setIncomplete] = useState(false);
  const fields = useMemo(() => watermarkFields(t), [t]);
  const settings = known && { ...known.settings, ...changes };
  // Switched on regardless of the setting, so that a watermark can be judged before it is enabled.
  // It depends on known and changes because settings is a new object at each render.
  const preview = useMemo(() => settings && formatWatermarkConfig({ ...settings, enabled: true }), [known, changes]);
  const keys = ticked ?? known?.keys ?? [];
  const isKnown = known !== undefined;
  // Runs when the record arrives and not at each update of known, so a save does not refill the
  // form.
  useEffect(() => {
    if (isKnown) form.setFieldsValue(known.settings);
  }, [form, isKnown]);

  // A confirmed choice counts as a change even if it ticks the same keys as before.
  const isChanged = isIncomplete || Object.keys(changes).length > 0 || ticked !== undefined;
  useLeftValues(known && RECORD, {
    isChanged,
    // The ticks travel in one object with the settings; fill takes them apart again.
    read: () => ({ ...settings, keys }),
    fill({ keys: left, ...values }) {
      form.setFieldsValue(values);
      // Setting the form by code does not report to onValuesChange. All the restored settings go
      // in here, also those equal to the stored ones.
      setChanges(values);
      if (left) setTicked(left as string[]);
    },
  });

  async function save(): Promise<void> {
    if (!known || !settings) return;
    try {
      // Validates whether or not the watermark is enabled, unlike a rule tied to the switch.
      await form.validateFields();
    } catch {
      return; // the form marks the fields
    }
    // The known scope goes along so that ids outside the trees survive a new choice. Without ticks
    // the known lists are taken as they are, with no detour through the trees. Both are sorted,
    // since a mere difference in order would look like a change.
    const scope = inOrder(ticked ? scopeOf(ticked, known.trees, known.scope) : known.scope);
    try {
      // known, value and read all give the same flat shape, settings and sorted lists side by
      // side, so they can be compared name by name.
      const stored = await saveChanges<Settings & Scope>({
        record: RECORD,
        known: { ...known.settings, ...inOrder(known.scope) },
        value: { ...settings, ...scope },
        async read() {
          const record = await getDefaultWatermark();
          return { ...settingsOf(record), ...inOrder(record?.scope) };
        },
        partsOf: (parts) => parts,
        async write(sent) {
          // settings is needed in full for the case that a record has to be made; sent holds what
          // goes into an existing one.
          const written = await write(known.id, settings, sent);
          // Comes before the binding: if that fails, the page already knows the id, and the next
          // save updates this record instead of making a second one. The keys are worked out anew
          // from the scope that was really written.
          update((before) => ({ ...before, ...written, settings, keys: keysOf(written.scope, before.trees) }));
          setChanges({});
          setTicked(undefined);
          // Set before the calls and cleared only after all of them succeed. A failure skips the
          // clearing, which keeps the page changed and makes the next save write even when no
          // value differs.
          setIncomplete(true);
          await bind(written);
          setIncomplete(false);
        },
        always: isIncomplete,
        join: Object.fromEntries(LISTS.map((name) => [name, joinValues])),
        nameOf: {
          ...Object.fromEntries(Object.keys(NEW).map((name) => [name, t(name)])),
          ...Object.fromEntries(LISTS.map((name) => [name, t('scope')])),
        },
      });
      if (!stored) return; // the user leaves the work of a colleague alone
      // An enabled watermark with three empty lists is stored but applies to nobody, so the user
      // gets a warning in place of the success message.
      if (settings.enabled && LISTS.every((name) => stored[name].length === 0)) message.warning(t('savedForNobody'));
      else message.success(t('baocunChenggong'));
    } catch (error) {
      // Also reached when the record was stored and only a binding failed.
      console.error('[Watermark] not saved as a whole:', error);
      message.error(t('baocunShibai'));
    }
  }

  return (
    <SettingsPage title={t('title')} loaded={loaded} canEdit={canEdit} isChanged={isChanged} onSave={save}>
      {known && (
        <>
          <div className="yqt-watermark-edit">
            <Form
              form={form}
              name="watermark"
              disabled={!canEdit}
              onValuesChange={(next) => setChanges((before) => ({ ...before, ...next }))}
            >
              <StyledDynamicForm form={form} fields={fields} labelWidth={96} labelAlign="left" itemMarginBottom={12} />
            </Form>
            <figure className="yqt-watermark-preview">
              <div>
                <table>
                  <tbody>
                    {Array.from({ length: 10 }, (_, row) => (
                      <tr key={row}>
                        {([0, 1, 2, 3, 4] as const).map((column) => (
                          <td key={column}>{row === 0 ? t(`sample.${column}`) : (row * 37 + column * 113) % 997}</td>
                        ))}
                      </tr>
                    ))}
                  </tbody>
                </table>
                {preview && <NWatermark config={preview} />}
              </div>
              <figcaption>{t(settings?.enabled ? 'preview' : 'notEnabled')}</figcaption>
            </figure>
          </div>
          <Section title={t('scope')} hint={t('scopeHint')}>
            {settings?.enabled && keys.length === 0 && (
              <Alert className="yqt-watermark-nobody" type="warning" showIcon title={t('forNobody')} />
            )}
            <ScopePicker trees={known.trees} value={keys} disabled={!canEdit} onChange={setTicked} />
          </Section>
        </>
      )}
    </SettingsPage>
  );
}
export default memo(WatermarkPage);
