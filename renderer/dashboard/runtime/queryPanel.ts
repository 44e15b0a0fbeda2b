/*
 * Builds the parameter panel for a face: a strip on phones, a panel inline, otherwise a dialog.
 * Each gets the page's parameters joined with the values in its address, and passes loading and
 * submitting to the host.
 */
import type { Dashboard } from '../../contracts/dashboard';
import type { ParamsConfig } from '../../contracts/query';
import { getParamsConfig, lmSearchPanel, moblieToolbarPanelParams, pagePanelParams } from '../../query';
import type { Surroundings } from './types';

/** The record of the panel, with what the page's address says of its parameters. */
function configOf({ page }: Dashboard): Partial<ParamsConfig> {
  const address = page.allQuery ?? {};
  // The name alone decides: with { year: '' } in the address, year gets an empty urlQueryValue.
  const params = getParamsConfig(page).map((param) =>
    Object.hasOwn(address, param.name) ? { ...param, urlQueryValue: address[param.name] } : param,
  );
  return { ...page.paramsConfig, paramsManagement: { paramsConfig: params } };
}

/** Lets the readers of a dashboard ask for data of their own. */
export const queryPanel: Surroundings['queryPanel'] = (dashboard, face, host) => {
  // Strip and inline panel get the function itself, and each call reads the page anew; the dialog
  // gets one result.
  const config = () => configOf(dashboard);
  if (face === 'phone') {
    const strip = new moblieToolbarPanelParams(config);
    strip.biDataConfig = host.load;
    strip.panelParamsSubmit = host.submit;
    strip.refreshEvent = () => dashboard.refreshEvent();
    return strip;
  }
  if (face === 'inline') {
    const panel = new pagePanelParams(config);
    panel.getBiData = host.load;
    return panel.on('submit', host.submit);
  }
  const dialog = new lmSearchPanel(getParamsConfig({ paramsConfig: config() }));
  dialog.getBiData = host.load;
  return dialog.on('submit', host.submit).on('query-plan', host.planChanged);
};
