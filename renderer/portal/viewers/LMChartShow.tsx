/*
 * Runs a dashboard through DashboardHost and ties its events to usage logging, saved queries and
 * links. DashboardHost calls `prepare` with a new dashboard before its first load; `prepare`
 * subscribes to the events, puts the dashboard into state and returns the function that ends this.
 * A click on a link is resolved to an address and passed to the surrounding LinkedView. The state
 * also feeds the handle behind `ref` and the portal for `children`.
 */
import { type PropsWithChildren, useCallback, useImperativeHandle, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import type { Dashboard } from '../../contracts/dashboard';
import { openAddress } from '../../platform/openAddress';
import { loadDashboardEngine } from '../../shell/ui/charts/loadChartEngine';
import type { ViewerProps } from '../../shell/ui/viewers';
import { DashboardHost, type DashboardHostProps } from './DashboardHost';
import { LinkedView, type LinkHandle } from './LinkedView';
import { useLinkMode } from './linkMode';
import { addressOfJump } from './openByType';
import { keepQueryPlan, logUse, readQueryPlans } from './reportEvents';

interface LMChartShowProps
  extends Pick<DashboardHostProps, 'report' | 'widgetData' | 'query' | 'permissions' | 'isPhone' | 'onCreated'> {
  id: ViewerProps['id'];
  /** Saved queries come and go with the page. */
  disableQueryPlanPersistence?: boolean;
  ref?: ViewerProps['ref'];
}

/** A running dashboard: what its links open, what the server keeps of its readers, and `children` over its canvas. */
export function LMChartShow(props: PropsWithChildren<LMChartShowProps>) {
  const { id, report, disableQueryPlanPersistence = false, onCreated, ref, children, ...dashboardProps } = props;
  const links = useRef<LinkHandle>(null);
  const mode = useLinkMode();
  const [instance, setInstance] = useState<Dashboard>();
  // Without a dependency list the handle is rebuilt on every render, so both methods see the
  // current `instance`. Before a dashboard exists they do nothing beyond loading the engine.
  useImperativeHandle(ref, () => ({
    refresh: () => instance?.refreshEvent(),
    async exportAs(kind) {
      const { exportDashboard } = await loadDashboardEngine();
      if (instance) await exportDashboard(instance, kind);
    },
  }));

  // A changed `prepare` doesn't recreate the dashboard by itself: DashboardHost reads it from a
  // ref when it creates the next one.
  const prepare = useCallback(
    (dashboard: Dashboard) => {
      const identity = { id, name: report.name };
      // Answers to the requests below can arrive after the dashboard has ended; this flag keeps
      // them from reaching it.
      let isShown = true;
      dashboard.on('toolbar_print', () => logUse(identity, 'print'));
      dashboard.on('toolbar_download', () => logUse(identity, 'download'));
      dashboard.on('toolbar_search', (values) => logUse(identity, values));
      if (disableQueryPlanPersistence) {
        // Adding needs an id for the new plan, so one is made here; for other actions `done` gets
        // undefined.
        dashboard.on('query-plan', (_plan, action, done) => done(action === 'add' ? crypto.randomUUID() : undefined));
      } else {
        dashboard.on('query-plan', (...change) => void keepQueryPlan(identity, ...change));
        const { panelStyles } = dashboard.page.paramsConfig ?? {};
        if (panelStyles?.isOpen) {
          void readQueryPlans(identity).then((plans) => isShown && dashboard.setQueryPlan(plans));
        }
      }
      dashboard.on('_penetrate', async ({ content, values }) => {
        if (!content) return;
        // The dashboard may end while the address is worked out, hence the check of `isShown`
        // after the await and not before it.
        const address = await addressOfJump({ content, values }, dashboard, { mode });
        if (isShown) links.current?.open(content, address);
      });
      setInstance(dashboard);
      const release = onCreated?.(dashboard);
      // DashboardHost calls this before it destroys the dashboard, so the caller's own release
      // still finds it alive.
      return () => {
        release?.();
        isShown = false;
        setInstance(undefined);
      };
    },
    [id, report, disableQueryPlanPersistence, mode, onCreated],
  );

  return (
    <LinkedView ref={links} subject={report} name={report.name}>
      <DashboardHost report={report} openAddress={openAddress} onCreated={prepare} {...dashboardProps} />
      {instance && children && createPortal(<div className="yqt-viewer-over">{children}</div>, instance.mainEl.el)}
    </LinkedView>
  );
}
