/**
 * The page globals: what scripts that come with reports and HTML pages find on `window`. Our own modules import what
 * they use.
 */
import * as React from 'react';
import { pageRenderer } from './shell/core/pageRenderer';

export function publishPageGlobals(): void {
  Object.assign(window, { React, ReactDOM: pageRenderer });
}
