/*
 * Gathers the register functions of the platform's areas in one table and derives from it the type
 * of what they return. The table holds the functions uncalled, so building it registers no route.
 * `satisfies` checks that each entry can take a `SampleServer` and still keeps its own return
 * type; annotating the constant as a `Record` would reduce every control to `unknown`. The keys
 * are names that other code relies on, as `workOn` does with `server.areas.agentChat`, so renaming
 * one reaches beyond this table. The server is imported as a type alone, which adds no import at
 * run time.
 */
import { accountRoutes } from './routes/accounts';
import { agentCatalogRoutes } from './routes/agentCatalog';
import { agentChatRoutes } from './routes/agentChat';
import { agentServiceRoutes } from './routes/agentService';
import { analysisDataRoutes } from './routes/analysisData';
import { authSessionRoutes } from './routes/authSessions';
import { automationRoutes } from './routes/automation';
import { biDataRoutes } from './routes/biData';
import { connectorResourceRoutes } from './routes/connectorResources';
import { dashboardDesignRoutes } from './routes/dashboardDesign';
import { dataAssetRoutes } from './routes/dataAssets';
import { databaseConnectionRoutes } from './routes/databaseConnections';
import { datasheetRoutes } from './routes/datasheets';
import { etlTaskRoutes } from './routes/etlTasks';
import { externalConnectionRoutes } from './routes/externalConnections';
import { flowNodeRoutes } from './routes/flowNodes';
import { flowRunRoutes } from './routes/flowRuns';
import { flowSceneRoutes } from './routes/flowScenes';
import { flowRoutes } from './routes/flows';
import { formRoutes } from './routes/forms';
import { htmlBiRoutes } from './routes/htmlBi';
import { indicatorRoutes } from './routes/indicators';
import { localToolRoutes } from './routes/localTools';
import { maskingRuleRoutes } from './routes/maskingRules';
import { noticeRoutes } from './routes/notices';
import { organisationRoutes } from './routes/organisation';
import { permissionRoutes } from './routes/permissions';
import { pipelineRoutes } from './routes/pipelines';
import { portalRoutes } from './routes/portal';
import { publicApiRoutes } from './routes/publicApis';
import { publishingRoutes } from './routes/publishing';
import { pushTaskRoutes } from './routes/pushTasks';
import { queryPlanRoutes } from './routes/queryPlans';
import { recycleBinRoutes } from './routes/recycleBin';
import { reportRoutes } from './routes/reports';
import { serverConsoleRoutes } from './routes/serverConsole';
import { shareRoutes } from './routes/shares';
import { shellFrameRoutes } from './routes/shellFrame';
import { shellServiceRoutes } from './routes/shellServices';
import { spreadsheetTemplateRoutes } from './routes/spreadsheetTemplates';
import { systemRoutes } from './routes/system';
import { userEventRoutes } from './routes/userEvents';
import { userExtensionRoutes } from './routes/userExtension';
import { visualTableRoutes } from './routes/visualTables';
import { watermarkRoutes } from './routes/watermarks';
import type { SampleServer } from './server';

/**
 * Every area of the platform adds its routes here, one file each in routes/. A register function returns what tests and
 * neighbouring areas may do with it; give it an explicit return type, since areas may use each other.
 */
export const areas = {
  system: systemRoutes,
  accounts: accountRoutes,
  organisation: organisationRoutes,
  userExtension: userExtensionRoutes,
  permissions: permissionRoutes,
  authSessions: authSessionRoutes,
  recycleBin: recycleBinRoutes,
  notices: noticeRoutes,
  serverConsole: serverConsoleRoutes,
  shellServices: shellServiceRoutes,
  shellFrame: shellFrameRoutes,
  userEvents: userEventRoutes,
  localTools: localToolRoutes,
  automation: automationRoutes,
  agentService: agentServiceRoutes,
  agentChat: agentChatRoutes,
  agentCatalog: agentCatalogRoutes,
  biData: biDataRoutes,
  analysisData: analysisDataRoutes,
  dataAssets: dataAssetRoutes,
  forms: formRoutes,
  datasheets: datasheetRoutes,
  visualTables: visualTableRoutes,
  indicators: indicatorRoutes,
  databaseConnections: databaseConnectionRoutes,
  externalConnections: externalConnectionRoutes,
  etlTasks: etlTaskRoutes,
  pushTasks: pushTaskRoutes,
  pipelines: pipelineRoutes,
  connectorResources: connectorResourceRoutes,
  maskingRules: maskingRuleRoutes,
  flowNodes: flowNodeRoutes,
  flows: flowRoutes,
  flowScenes: flowSceneRoutes,
  flowRuns: flowRunRoutes,
  portal: portalRoutes,
  publicApis: publicApiRoutes,
  reports: reportRoutes,
  publishing: publishingRoutes,
  shares: shareRoutes,
  htmlBi: htmlBiRoutes,
  dashboardDesign: dashboardDesignRoutes,
  queryPlans: queryPlanRoutes,
  spreadsheetTemplates: spreadsheetTemplateRoutes,
  watermarks: watermarkRoutes,
} satisfies Record<string, (server: SampleServer) => unknown>;

/**
 * Gives each key of `areas` the type that its register function returns, read by `infer Part` from
 * the return position. If `noticeRoutes` returned `{ count: number }`, `notices` would have
 * exactly that type; a function that returns nothing gives `void`, and an async one gives its
 * promise, not the value inside. A new entry in the table therefore appears here by itself. The
 * explicit return types asked for above matter here: where a function's body uses the controls of
 * other areas, inferring its result would need this type, which in turn needs that result, and the
 * compiler would go round in a circle.
 */
export type AreaControls = {
  [Name in keyof typeof areas]: (typeof areas)[Name] extends (server: SampleServer) => infer Part ? Part : never;
};
