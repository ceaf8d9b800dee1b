import { useContext, useEffect, useReducer } from 'react';
import { Modal as HostModal, type ModalProps } from 'react-native';
import { isAndroid, isBrowser } from '../../../platform/Platform';
import { VisibleContext } from '../../framework/useSessionState';
import { restoreLostFocus } from '../accessibility/focus';
import { withActions } from '../withActions';
import { useBackButton } from './useBackButton';

type Props = Pick<ModalProps, 'aria-label' | 'visible' | 'children'> & { readonly onRequestClose?: () => void };

const Host = ({ visible = true, onRequestClose = () => {}, ...props }: Props) => {
  const isCovered = !useContext(VisibleContext);
  useBackButton(visible && !isCovered, onRequestClose);
  const [dismissCount, countDismissal] = useReducer((times: number) => times + 1, 0);
  // A closing modal returns the focus to the previously focused element, but this element may have been removed.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs whenever the focus may have been lost
  useEffect(() => () => restoreLostFocus(), [isCovered, dismissCount]);
  return isCovered ? null : (
    <HostModal
      {...props}
      visible={visible}
      onRequestClose={onRequestClose}
      onDismiss={countDismissal}
      transparent
      // iOS never shows a modal that opens while another one is still fading out.
      animationType={isAndroid || isBrowser ? 'fade' : 'none'}
    />
  );
};

/** Shows its children above the screen, without a backdrop. Hidden while another screen, such as a call, is on top. */
export const Modal = withActions(Host, 'onRequestClose');
