/**
 * The compiler holds each text that a page asks for against its namespace, also where a part of the key is computed: with
 * `type: 'a' | 'b'` it wants both texts of t(`kinds.${type}`). That other languages have the same keys is checked by
 * `scripts/check.mjs`.
 */
import type { DefaultNamespace, Namespace } from 'i18next';

/** The texts of each namespace. A new file has its line here; without it all of its texts are missing. */
interface Texts {
  adhoc: typeof import('./zh/adhoc.json');
  caliber: typeof import('./zh/caliber.json');
  chartcontrol: typeof import('./zh/chartcontrol.json');
  chartdesigner: typeof import('./zh/chartdesigner.json');
  chartshow: typeof import('./zh/chartshow.json');
  common: typeof import('./zh/common.json');
  'components/agentArtifacts': typeof import('./zh/components/agentArtifacts.json');
  'components/agentChat': typeof import('./zh/components/agentChat.json');
  'components/codeEditor': typeof import('./zh/components/codeEditor.json');
  'components/conditions': typeof import('./zh/components/conditions.json');
  'components/connectorResources': typeof import('./zh/components/connectorResources.json');
  'components/createScene': typeof import('./zh/components/createScene.json');
  'components/data': typeof import('./zh/components/data.json');
  'components/dataTransfer': typeof import('./zh/components/dataTransfer.json');
  'components/files': typeof import('./zh/components/files.json');
  'components/formRender': typeof import('./zh/components/formRender.json');
  'components/formWidgets': typeof import('./zh/components/formWidgets.json');
  'components/layout': typeof import('./zh/components/layout.json');
  'components/organisation': typeof import('./zh/components/organisation.json');
  'components/penetration': typeof import('./zh/components/penetration.json');
  'components/phoneForm': typeof import('./zh/components/phoneForm.json');
  'components/resource': typeof import('./zh/components/resource.json');
  'components/richText': typeof import('./zh/components/richText.json');
  'components/schedule': typeof import('./zh/components/schedule.json');
  'components/serviceCatalog': typeof import('./zh/components/serviceCatalog.json');
  'components/sortable': typeof import('./zh/components/sortable.json');
  'components/task': typeof import('./zh/components/task.json');
  'components/tip': typeof import('./zh/components/tip.json');
  'components/userSelector': typeof import('./zh/components/userSelector.json');
  'components/viewer': typeof import('./zh/components/viewer.json');
  'pages/adHocDashboard': typeof import('./zh/pages/adHocDashboard.json');
  'pages/adHocDesigner': typeof import('./zh/pages/adHocDesigner.json');
  'pages/administeredManage': typeof import('./zh/pages/administeredManage.json');
  'pages/agentAdmin': typeof import('./zh/pages/agentAdmin.json');
  'pages/agentChannels': typeof import('./zh/pages/agentChannels.json');
  'pages/agentManage': typeof import('./zh/pages/agentManage.json');
  'pages/aiModuleManage': typeof import('./zh/pages/aiModuleManage.json');
  'pages/analysis': typeof import('./zh/pages/analysis.json');
  'pages/analysisDocument': typeof import('./zh/pages/analysisDocument.json');
  'pages/appearance': typeof import('./zh/pages/appearance.json');
  'pages/auditLog': typeof import('./zh/pages/auditLog.json');
  'pages/authSessions': typeof import('./zh/pages/authSessions.json');
  'pages/automation': typeof import('./zh/pages/automation.json');
  'pages/backups': typeof import('./zh/pages/backups.json');
  'pages/changePassword': typeof import('./zh/pages/changePassword.json');
  'pages/clientSettings': typeof import('./zh/pages/clientSettings.json');
  'pages/connectors': typeof import('./zh/pages/connectors.json');
  'pages/dashboardDesigner': typeof import('./zh/pages/dashboardDesigner.json');
  'pages/dataApplication': typeof import('./zh/pages/dataApplication.json');
  'pages/dataAsset': typeof import('./zh/pages/dataAsset.json');
  'pages/dataConnection': typeof import('./zh/pages/dataConnection.json');
  'pages/dataDesensitization': typeof import('./zh/pages/dataDesensitization.json');
  'pages/dataGovernance': typeof import('./zh/pages/dataGovernance.json');
  'pages/dataPortal': typeof import('./zh/pages/dataPortal.json');
  'pages/dataPortalManagement': typeof import('./zh/pages/dataPortalManagement.json');
  'pages/datapush': typeof import('./zh/pages/datapush.json');
  'pages/deptManagement': typeof import('./zh/pages/deptManagement.json');
  'pages/digitalEmployeeEmbed': typeof import('./zh/pages/digitalEmployeeEmbed.json');
  'pages/digitalEmployees': typeof import('./zh/pages/digitalEmployees.json');
  'pages/externalConnections': typeof import('./zh/pages/externalConnections.json');
  'pages/flowForm': typeof import('./zh/pages/flowForm.json');
  'pages/flows': typeof import('./zh/pages/flows.json');
  'pages/formDesigner': typeof import('./zh/pages/formDesigner.json');
  'pages/formRecords': typeof import('./zh/pages/formRecords.json');
  'pages/htmlBi': typeof import('./zh/pages/htmlBi.json');
  'pages/knowledgeBase': typeof import('./zh/pages/knowledgeBase.json');
  'pages/logAll': typeof import('./zh/pages/logAll.json');
  'pages/login': typeof import('./zh/pages/login.json');
  'pages/memories': typeof import('./zh/pages/memories.json');
  'pages/message': typeof import('./zh/pages/message.json');
  'pages/mobile': typeof import('./zh/pages/mobile.json');
  'pages/notice': typeof import('./zh/pages/notice.json');
  'pages/organization': typeof import('./zh/pages/organization.json');
  'pages/permissions': typeof import('./zh/pages/permissions.json');
  'pages/publishManage': typeof import('./zh/pages/publishManage.json');
  'pages/recycleBin': typeof import('./zh/pages/recycleBin.json');
  'pages/reportDesigner': typeof import('./zh/pages/reportDesigner.json');
  'pages/sceneList': typeof import('./zh/pages/sceneList.json');
  'pages/settings': typeof import('./zh/pages/settings.json');
  'pages/sheetEditor': typeof import('./zh/pages/sheetEditor.json');
  'pages/skills': typeof import('./zh/pages/skills.json');
  'pages/summaryLog': typeof import('./zh/pages/summaryLog.json');
  'pages/systemLog': typeof import('./zh/pages/systemLog.json');
  'pages/systemOverview': typeof import('./zh/pages/systemOverview.json');
  'pages/taskLog': typeof import('./zh/pages/taskLog.json');
  'pages/userAuthorize': typeof import('./zh/pages/userAuthorize.json');
  'pages/userManagement': typeof import('./zh/pages/userManagement.json');
  'pages/userProperties': typeof import('./zh/pages/userProperties.json');
  'pages/visualTable': typeof import('./zh/pages/visualTable.json');
  'pages/watermark': typeof import('./zh/pages/watermark.json');
  'pages/wpgsLite': typeof import('./zh/pages/wpgsLite.json');
  router: typeof import('./zh/router.json');
  searchpanel: typeof import('./zh/searchpanel.json');
}

/** For tables of texts that somebody says later: `Record<Kind, TextKey<'components/schedule'>>`. */
export type TextKey<Ns extends keyof Texts> = KeysOf<Texts[Ns]>;
/** The names of the texts in a group: "circle" of "table.shapes.circle". */
export type TextIn<Ns extends keyof Texts, Group extends string> = NameIn<TextKey<Ns>, Group>;
type NameIn<Key, Group extends string> = Key extends `${Group}.${infer Name}` ? Name : never;
/** The same with the name of its namespace: "common:baocun". */
export type NamedText<Ns extends keyof Texts> = { [Name in Ns]: `${Name}:${TextKey<Name>}` }[Ns];
type KeysOf<Group> = {
  [Name in keyof Group & string]: Group[Name] extends string ? Name : `${Name}.${KeysOf<Group[Name]>}`;
}[keyof Group & string];

/** Whether a group of texts has this one, or its form for several. */
type Has<Group, Key extends string> = Key extends keyof Group
  ? true
  : `${Key}_other` extends keyof Group
    ? true
    : Key extends `${infer Name}.${infer Rest}`
      ? Name extends keyof Group
        ? Has<Group[Name], Rest>
        : false
      : false;

/** A `t` that was handed in without its namespace may belong to any. */
type HasIn<Name, Key extends string> = Name extends keyof Texts
  ? Has<Texts[Name], Key>
  : string extends Name
    ? true
    : Name extends 'translation'
      ? true
      : false;

type IsThere<Key extends string, Ns> = Key extends `${infer Name extends keyof Texts & string}:${infer Rest}`
  ? Has<Texts[Name], Rest>
  : HasIn<Ns extends readonly (infer Name)[] ? Name : Ns, Key>;

/** Those of some keys that are known here. Where a part of a key may be any text, nobody can tell. */
export type Written<Key> = Key extends string
  ? string extends Key
    ? never
    : Record<never, never> extends Record<Key, 0>
      ? never
      : Key
  : never;

/** Those of some keys that no namespace has. */
type Missing<Key, Ns> =
  Written<Key> extends infer Own ? (Own extends string ? (true extends IsThere<Own, Ns> ? never : Own) : never) : never;

/** Where a part of the key may be any text, nobody can tell. Then another text must stand beside it as `defaultValue`. */
export type OfAny<Key> = Key extends string
  ? Record<never, never> extends Record<Key, 0>
    ? 'any text'
    : never
  : never;

/** What a key must be as well: anything, or nothing that a key can be where texts are missing. */
export type WithText<None> = [None] extends [never] ? unknown : { textIsMissing: None };

/** What a function is given that says texts of a namespace: `columns(t: Say<'pages/message'>)`. */
export type Say<Ns extends keyof Texts | readonly (keyof Texts)[]> = <const Key extends string>(
  key: Key & WithText<Missing<Key, Ns> | OfAny<Key>>,
  values?: Record<string, unknown>,
) => string;

declare module 'i18next' {
  interface TFunction<Ns extends Namespace = DefaultNamespace, KPrefix = undefined> {
    /** Only for keys without a text. What comes of it fits nowhere, so that the compiler names them. */
    <const Key extends string>(
      key: [Missing<Key, Ns>] extends [never] ? never : Key,
      ...values: unknown[]
    ): { textIsMissing: Missing<Key, Ns> };
    <const Key extends string>(
      key: [OfAny<Key>] extends [never] ? never : Key,
      values?: Record<string, unknown> & { defaultValue?: undefined },
    ): { textIsMissing: OfAny<Key> };
  }
}
