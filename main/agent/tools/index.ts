import type { LocalExecutionContext, LocalTool, LocalToolSchema } from '../contracts';
import { createBashTool } from './bash';
import { createFetchFormDataTool, createFetchTableDataTool } from './dataLoaders';
import { createEditTool } from './edit';
import { createGlobTool } from './glob';
import { createLsTool } from './ls';
import { createNotebookEditTool, createNotebookReadTool } from './notebook';
import { createPreviewExcelFileTool } from './previewExcelFile';
import { createReadTool } from './read';
import { createRunScriptTool } from './runScript';
import type { ServerBridge } from './serverBridge';
import { createWebFetchTool } from './webFetch';
import { createWriteTool } from './write';
import { createWriteLocalExcelTool } from './writeLocalExcel';

export { ServerBridge } from './serverBridge';

/**
 * The tools of one invocation, by name, in the order in which the server lists them. `pythonHomes` are the folders that
 * may hold the client's "python" folder.
 */
export function buildToolMap(
  context: LocalExecutionContext,
  server: ServerBridge,
  pythonHomes: string[],
): Map<string, LocalTool> {
  const tools = [
    createReadTool(context),
    createWriteTool(context),
    createEditTool(context),
    createGlobTool(context),
    createLsTool(context),
    createBashTool(context),
    createNotebookReadTool(context),
    createNotebookEditTool(context),
    createWebFetchTool(),
    createPreviewExcelFileTool(context),
    createWriteLocalExcelTool(context),
    createRunScriptTool(context, pythonHomes),
    createFetchTableDataTool(context, server),
    createFetchFormDataTool(context, server),
  ];
  return new Map(tools.map((tool) => [tool.name, tool]));
}

/** What the device registration tells the server about this device's tools. */
export function getLocalToolSchemas(tools: Map<string, LocalTool>): LocalToolSchema[] {
  return [...tools.values()].map(({ name, parameters }) => ({ name, schema: structuredClone(parameters) }));
}
