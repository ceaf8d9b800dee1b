import { type ComponentProps, useContext } from 'react';
import { VisibleContext } from '../../framework/useSessionState';
import { useDelayedTrue } from '../../native/useDelayedTrue';
import { Icons } from '../../style/Icons';
import { RoundButton } from './RoundButton';

/** How long (ms) users may take to notice that a button has appeared below their finger. */
const reactionTimeMs = 800;

/**
 * Ends or declines a call. Faded and disabled for a moment after it has appeared, because it may have taken the place of
 * what the user wanted to press: a row, a key, or the same button of another call that has just ended.
 */
export const HangUpButton = (props: Omit<ComponentProps<typeof RoundButton>, 'glyph' | 'disabled'>) => {
  const isNoticed = useDelayedTrue(useContext(VisibleContext), reactionTimeMs);
  return <RoundButton {...props} glyph={Icons.hangUp} disabled={!isNoticed} ignoreWhileBusy />;
};
