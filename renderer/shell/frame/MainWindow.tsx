import { createHashRouter, type RouteObject, RouterProvider } from 'react-router';
import { getRoutes } from '../core/routes';

const router = createHashRouter(getRoutes() as RouteObject[]);

export default function MainWindow() {
  return <RouterProvider router={router} />;
}
