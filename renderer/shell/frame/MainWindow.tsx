import { createHashRouter, type RouteObject, RouterProvider } from 'react-router';
import { processRoutes } from '../core/guards';
import { getRoutes } from '../core/routes';

const router = createHashRouter(processRoutes(getRoutes()) as RouteObject[]);

export default function MainWindow() {
  return <RouterProvider router={router} />;
}
