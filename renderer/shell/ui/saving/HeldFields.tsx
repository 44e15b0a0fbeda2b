import type { PropsWithChildren } from 'react';
import './heldFields.css';

/**
 * Around fields that the answer to a save closes or fills anew: what was typed until then would be lost. So they rest
 * meanwhile, and look like it.
 */
export const HeldFields = ({ isHeld, children }: PropsWithChildren<{ isHeld: boolean }>) => (
  // Whoever fills in fields by program sees no other sign of it.
  <div className="yqt-held-fields" inert={isHeld} aria-disabled={isHeld}>
    {children}
  </div>
);
