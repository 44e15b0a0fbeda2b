/*
 * Builds one hash router from the processed routes when the module loads, and renders it.
 */
import { useEffect } from 'react';
import { createHashRouter, type RouteObject } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { processRoutes } from '../core/guards';
import { getRoutes } from '../core/routes';
import { loadAllTexts } from '../core/translations';

const router = createHashRouter(processRoutes(getRoutes()) as RouteObject[]);

export default function MainWindow() {
  useEffect(() => {
    // Texts load once the browser is idle; unmounting before that cancels the request.
    const idle = requestIdleCallback(() => void loadAllTexts());
    return () => cancelIdleCallback(idle);
  }, []);
  return <RouterProvider router={router} />;
}
