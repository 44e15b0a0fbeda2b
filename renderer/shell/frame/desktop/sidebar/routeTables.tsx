/** The pictures of the navigation items by route key: the route's path without its parent's. */

import type { ReactNode } from 'react';
import type { TextKey } from '../../../../locales/texts';
import {
  AgentSetupNavIcon,
  AiNavIcon,
  AnalysisNavIcon,
  DataSpaceNavIcon,
  DatasetNavIcon,
  FormNavIcon,
  KnowledgeNavIcon,
  PortalNavIcon,
  RecycleBinNavIcon,
  SettingsNavIcon,
  SpreadsheetNavIcon,
} from './navIcons';

interface EnterpriseRoute {
  icon: ReactNode;
  /** For a route without a label of its own. */
  fallback: TextKey<'router'>;
}

/** The top-level areas. */
export const enterpriseRoutes: Record<string, EnterpriseRoute | undefined> = {
  portal: { icon: <PortalNavIcon />, fallback: 'shujumenhu' },
  dataspace: { icon: <DataSpaceNavIcon />, fallback: 'shujukongjian' },
  ai: { icon: <AgentSetupNavIcon />, fallback: 'zhinengtipeizhi' },
  settings: { icon: <SettingsNavIcon />, fallback: 'shezhi' },
};

/** The pages below "/workspace". */
export const workspaceRoutes: Record<string, ReactNode> = {
  agent: <AiNavIcon />,
  analysis: <AnalysisNavIcon />,
  spreadsheet: <SpreadsheetNavIcon />,
  form: <FormNavIcon />,
  dataset: <DatasetNavIcon />,
  knowledge: <KnowledgeNavIcon />,
  'recycle-bin': <RecycleBinNavIcon />,
};
