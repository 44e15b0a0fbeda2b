import { createHashRouter, type RouteObject } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { processRoutes } from '../core/guards';
import { getRoutes } from '../core/routes';

const router = createHashRouter(processRoutes(getRoutes()) as RouteObject[]);

export default function MainWindow() {
  return <RouterProvider router={router} />;
}
