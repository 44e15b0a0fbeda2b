/*
 * Manages the two ways in which outsiders reach a digital employee: embed apps with a client id
 * and secret, and public links. Each section appears only with its own permission and draws its
 * list straight from the employee it is given, without a copy. A save or a deletion therefore goes
 * to the server first and then calls onChanged, through which the parent hands down a fresh
 * record. Both sections use one form for creating and editing, and the record held as edited
 * decides which of the two happens.
 */
import { BookOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Descriptions, Typography } from 'antd';
import { type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { joinValues } from '../../../kernel/join';
import type { Say } from '../../../locales/texts';
import type {
  DigitalEmployee,
  DigitalEmployeeEmbedApp,
  DigitalEmployeePublicLink,
  PublicLinkValues,
} from '../../../services/agent/people';
import { quietAgentApi } from '../../../services/agent/quietApi';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { getPageServer } from '../../../shell/core/serverAddress';
import { listText } from '../../../shell/core/translations';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useBasicModal } from '../../../shell/ui/dialog/useBasicModal';
import { useModal } from '../../../shell/ui/feedback/ContextHolderProvier';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { useSingleRuns } from '../../../shell/ui/hooks/useSingleRun';
import { StatusTag } from '../../../shell/ui/list/StatusTag';
import { changeWhole } from '../../../shell/ui/saving/changeWhole';
import { useTold } from '../../parts/useTold';
import { type AppForm, appForm, appPayload } from './app';
import { EmbedGuideDrawer } from './EmbedGuideDrawer';
import { appFields, linkFields } from './fields';
import './integration.css';

const { f_ai_employee_embed, f_ai_employee_share } = PERMISSIONS.m_ai_employee;

interface IntegrationModalProps {
  /** The full record; the dialog is open while there is one. */
  employee?: DigitalEmployee;
  /**
   * Must load the employee again and settle when that is done, because the forms wait for it
   * before they report success. Without it the lists would go on showing the old entries.
   */
  onChanged(): Promise<unknown>;
  onClose(): void;
}

/** How people outside the platform reach a digital employee: in portals of customers, and by public links. */
export function DigitalEmployeeIntegrationModal({ employee, onChanged, onClose }: IntegrationModalProps) {
  const { t } = useTranslation('pages/digitalEmployees');
  const { hasFeature } = useFeaturePermission();
  // Kept here because the button that opens the guide sits in the section of the apps, while the
  // drawer is rendered beside it.
  const [isGuideOpen, setGuideOpen] = useState(false);
  // The content exists only while there is an employee, so closing the dialog unmounts both
  // sections and drops what they had under edit. An empty nickname falls back to the name in the
  // title.
  return (
    <BasicModal
      open={employee !== undefined}
      title={t('integration.title', { name: employee?.nickname || employee?.name })}
      width={860}
      showFooter={false}
      onCancel={onClose}
    >
      {employee && (
        <>
          {hasFeature(f_ai_employee_embed) && (
            <EmbedApps employee={employee} onChanged={onChanged} onOpenGuide={() => setGuideOpen(true)} />
          )}
          {hasFeature(f_ai_employee_share) && <PublicLinks employee={employee} onChanged={onChanged} />}
          <EmbedGuideDrawer
            open={isGuideOpen}
            baseUrl={getPageServer()?.url ?? location.origin}
            employee={employee}
            onClose={() => setGuideOpen(false)}
          />
        </>
      )}
    </BasicModal>
  );
}

/**
 * Apps and links are read as parts of the whole employee, so this one call serves both sections
 * when they need the current state of an entry.
 */
const readNow = ({ id }: DigitalEmployee) => quietAgentApi.getDigitalEmployee(id);

interface PartProps {
  employee: DigitalEmployee;
  onChanged(): Promise<unknown>;
}

function EmbedApps({ employee, onChanged, onOpenGuide }: PartProps & { onOpenGuide(): void }) {
  const { t } = useTranslation('pages/digitalEmployees');
  const modal = useModal();
  const told = useTold();
  // Keyed by the app's id as a string, so the loading mark appears on the button of the app being
  // rotated and not on its neighbours.
  const [working, run] = useSingleRuns();
  // Undefined stands for a new app. Title, fields, form data and the choice between update and
  // creation all follow from this value.
  const [edited, setEdited] = useState<DigitalEmployeeEmbedApp>();

  /** The one time that the secret is to be seen. Only the button closes it. */
  const showCredentials = (clientId: string, secret: string) =>
    void modal.info({
      title: t('embed.credentialsTitle'),
      width: 620,
      okText: t('actions.acknowledge'),
      keyboard: false,
      mask: { closable: false },
      content: (
        <>
          <p>{t('embed.credentialsNote')}</p>
          <Descriptions
            column={1}
            items={[
              {
                key: 'id',
                label: t('embed.clientId'),
                children: <Typography.Text copyable>{clientId}</Typography.Text>,
              },
              {
                key: 'secret',
                label: t('embed.clientSecret'),
                children: (
                  <Typography.Text code copyable>
                    {secret}
                  </Typography.Text>
                ),
              },
            ]}
          />
        </>
      ),
    });

  // Saves the form. When told reports a failure it returns false and leaves the list alone;
  // otherwise it waits for the fresh employee before it returns true.
  const editor = useBasicModal({
    async onOk(form: AppForm) {
      const payload = appPayload(form);
      const change = (app: DigitalEmployeeEmbedApp) =>
        changeWhole({
          record: `embedded ${app.id}`,
          known: app,
          payload,
          // The stored app takes the same way through form and payload as the user's input, so
          // both sides have the same shape and defaults. An app stored without a token lifetime
          // gives 3600 here, just as the untouched form does; read directly, it would differ from
          // the form without any edit.
          payloadOf: (one) => appPayload(appForm(one) as AppForm),
          // Undefined if the app is no longer among those of the employee.
          read: async () => (await readNow(employee)).embed_apps?.find(({ id }) => id === app.id),
          // Sends the values that changeWhole hands over, not the payload of the form directly.
          write: (values) => quietAgentApi.updateDigitalEmployeeEmbedApp(employee.id, app.id, values),
          nameOf: {
            name: t('fields.name'),
            service_user: t('embed.serviceUser'),
            allowed_origins: t('embed.origins'),
            token_ttl_seconds: t('embed.tokenSeconds'),
            output_mode: t('embed.outputMode'),
          },
          join: { allowed_origins: joinValues },
        });
      // There is no success message for a new app, since the dialog with its credentials already
      // tells of it.
      const isSaved = edited
        ? await told(() => change(edited), { success: t('messages.appUpdated') })
        : await told(async () => {
            // A new app starts active. The form has no field for this, so an update leaves the
            // flag out of its payload.
            const app = await quietAgentApi.createDigitalEmployeeEmbedApp(employee.id, { ...payload, is_active: true });
            // Nobody has seen the secret of one whose answer was lost.
            const client_secret =
              app.client_secret ??
              (await quietAgentApi.rotateDigitalEmployeeEmbedSecret(employee.id, app.id)).client_secret;
            // Reached only with a secret in hand: if creation or rotation throws, no credentials
            // are shown and told deals with the failure.
            showCredentials(app.client_id, client_secret);
          });
      if (!isSaved) return false;
      // Awaited so that the list already contains the change when the form reports success.
      await onChanged();
      return true;
    },
  });
  // Sets the record before showing the form, so that title, fields and data belong to it. A call
  // without an app clears the one edited before. The button for a new app calls this through an
  // arrow function, because the click event would otherwise arrive as the app.
  const open = (app?: DigitalEmployeeEmbedApp) => {
    setEdited(app);
    editor.show();
  };
  const rotate = (app: DigitalEmployeeEmbedApp) =>
    showConfirm({
      title: t('embed.rotateTitle', { name: app.name }),
      content: t('embed.rotateContent'),
      okText: t('embed.rotateSecret'),
      type: 'error',
      // The answer provides just the secret, and the client id comes from the listed app. The list
      // shows no secrets, so the employee is not loaded again afterwards.
      onOk: () =>
        run(String(app.id), () =>
          told(async () => {
            const { client_secret } = await quietAgentApi.rotateDigitalEmployeeEmbedSecret(employee.id, app.id);
            showCredentials(app.client_id, client_secret);
          }),
        ),
    });
  const remove = (app: DigitalEmployeeEmbedApp) =>
    showConfirm({
      title: t('embed.deleteTitle', { name: app.name }),
      content: t('embed.deleteContent'),
      okText: t('actions.delete'),
      type: 'error',
      // The list is loaded again whatever told returns, so an entry that somebody else has already
      // deleted disappears as well.
      async onOk() {
        await told(() => quietAgentApi.deleteDigitalEmployeeEmbedApp(employee.id, app.id), {
          success: t('messages.appDeleted'),
        });
        await onChanged();
      },
    });

  // An employee without the field is treated like one without apps, and the note for an empty list
  // appears.
  const apps = employee.embed_apps ?? [];
  // The memos in the attributes of the form below are hooks, so no early return may be placed
  // before this point. They keep fields and form data the same objects until another app is
  // edited, even when a fresh employee causes a render.
  return (
    <section className="yqt-integration">
      <header>
        <h3>{t('embed.title')}</h3>
        <Button type="text" icon={<BookOutlined />} onClick={onOpenGuide}>
          {t('embed.openGuide')}
        </Button>
        <Button icon={<PlusOutlined />} onClick={() => open()}>
          {t('embed.newApp')}
        </Button>
      </header>
      {!apps.length && <p className="yqt-admin-note">{t('embed.none')}</p>}
      <ul>
        {apps.map((app) => (
          <Entry key={app.id} name={app.name} isActive={app.is_active} t={t}>
            <small>
              {t('embed.clientId')} <Typography.Text copyable>{app.client_id}</Typography.Text>
            </small>
            <small>{listText(app.allowed_origins)}</small>
            <Button type="link" onClick={() => open(app)}>
              {t('actions.edit')}
            </Button>
            <Button type="link" loading={working.has(String(app.id))} onClick={() => rotate(app)}>
              {t('embed.rotateSecret')}
            </Button>
            <Button type="link" danger onClick={() => remove(app)}>
              {t('actions.delete')}
            </Button>
          </Entry>
        ))}
      </ul>
      <FormModal<AppForm>
        title={t(edited ? 'embed.editApp' : 'embed.newApp')}
        fields={useMemo(() => appFields(t, edited), [t, edited])}
        formData={useMemo(() => appForm(edited), [edited])}
        {...editor.modalProps}
      />
    </section>
  );
}

/**
 * The active flag is left out because the link form has no field for it.
 */
type LinkField = Exclude<keyof PublicLinkValues, 'is_active'>;

/**
 * Follows the same course as the section of the apps, but a link has no secret, so creation needs
 * no second step and ends in an ordinary success message.
 */
function PublicLinks({ employee, onChanged }: PartProps) {
  const { t } = useTranslation('pages/digitalEmployees');
  const told = useTold();
  const [edited, setEdited] = useState<DigitalEmployeePublicLink>();
  const editor = useBasicModal({
    async onOk({ name, service_user }: PublicLinkValues) {
      // The check against LinkField makes the compiler complain when a value is added to links but
      // forgotten here.
      const payload = { name: name.trim(), service_user } satisfies Record<LinkField, unknown>;
      const change = (link: DigitalEmployeePublicLink) =>
        changeWhole<DigitalEmployeePublicLink, PublicLinkValues>({
          record: `link of an employee ${link.id}`,
          known: link,
          payload,
          payloadOf: (one) => ({ name: one.name, service_user: one.service_user }),
          // Looks the link up in a fresh employee, and gives undefined if it has been removed
          // meanwhile.
          read: async () => (await readNow(employee)).public_links?.find(({ id }) => id === link.id),
          write: (values) => quietAgentApi.updateDigitalEmployeePublicLink(employee.id, link.id, values),
          nameOf: { name: t('fields.name'), service_user: t('embed.serviceUser') },
        });
      // One call covers both cases. As with apps, a new link starts active and an update does not
      // touch the flag.
      const isSaved = await told(
        () =>
          edited
            ? change(edited)
            : quietAgentApi.createDigitalEmployeePublicLink(employee.id, { ...payload, is_active: true }),
        { success: t(edited ? 'messages.publicLinkUpdated' : 'messages.publicLinkCreated') },
      );
      // Nothing was changed as far as is known, so the parent is not asked to load again.
      if (!isSaved) return false;
      await onChanged();
      return true;
    },
  });
  // Without a link it empties the form for a new one; the record has to be set before the form is
  // shown.
  const open = (link?: DigitalEmployeePublicLink) => {
    setEdited(link);
    editor.show();
  };
  const remove = (link: DigitalEmployeePublicLink) =>
    showConfirm({
      title: t('publicLinks.deleteTitle', { name: link.name }),
      content: t('publicLinks.deleteContent'),
      okText: t('actions.delete'),
      type: 'error',
      async onOk() {
        await told(() => quietAgentApi.deleteDigitalEmployeePublicLink(employee.id, link.id), {
          success: t('messages.publicLinkDeleted'),
        });
        // Runs after a reported failure too, so the list returns to what the server holds.
        await onChanged();
      },
    });
  const links = employee.public_links ?? [];
  // A link without an address is still listed and can be edited or deleted; just the text to copy
  // is left out.
  return (
    <section className="yqt-integration">
      <header>
        <h3>{t('publicLinks.title')}</h3>
        <Button icon={<PlusOutlined />} onClick={() => open()}>
          {t('publicLinks.newLink')}
        </Button>
      </header>
      {!links.length && <p className="yqt-admin-note">{t('publicLinks.none')}</p>}
      <ul>
        {links.map((link) => (
          <Entry key={link.id} name={link.name} isActive={link.is_active} t={t}>
            {link.url && (
              <small>
                <Typography.Text copyable>{link.url}</Typography.Text>
              </small>
            )}
            <Button type="link" onClick={() => open(link)}>
              {t('actions.edit')}
            </Button>
            <Button type="link" danger onClick={() => remove(link)}>
              {t('actions.delete')}
            </Button>
          </Entry>
        ))}
      </ul>
      <FormModal<PublicLinkValues>
        title={t(edited ? 'publicLinks.editLink' : 'publicLinks.newLink')}
        fields={useMemo(() => linkFields(t, edited), [t, edited])}
        formData={useMemo(() => ({ name: edited?.name ?? '', service_user: edited?.service_user }), [edited])}
        {...editor.modalProps}
      />
    </section>
  );
}

interface EntryProps {
  name: string;
  /**
   * Left out or false, the entry is labelled as disabled.
   */
  isActive?: boolean;
  t: Say<'pages/digitalEmployees'>;
  children: ReactNode;
}

/**
 * The common row of both lists: name and state come first, and the caller's details and buttons
 * follow as children.
 */
const Entry = ({ name, isActive, t, children }: EntryProps) => (
  <li>
    <strong>{name}</strong>
    <StatusTag type={isActive ? 'success' : undefined}>{t(isActive ? 'status.enabled' : 'status.disabled')}</StatusTag>
    {children}
  </li>
);
