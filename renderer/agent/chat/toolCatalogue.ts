import { quietAgentApi } from '../../services/agent/quietApi';
import { onLogout, onOrganisationSwitch } from '../../shell/core/session';
import { EMPTY_METADATA, type ToolMetadata } from '../core/toolActivities';
import { buildToolMetadata } from './storedTools';

let reading: Promise<ToolMetadata> | undefined;

/** The names of the organisation's tools, read once. Without them, tools show the names that the client knows. */
export function readToolMetadata(): Promise<ToolMetadata> {
  reading ??= quietAgentApi.getTools().then(buildToolMetadata, () => {
    reading = undefined;
    return EMPTY_METADATA;
  });
  return reading;
}

const forget = () => {
  reading = undefined;
};
onLogout(forget);
onOrganisationSwitch(forget);
