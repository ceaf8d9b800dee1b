import { useContext, useEffect, useReducer } from 'react';
import { Modal as HostModal, type ModalProps } from 'react-native';
import { VisibleContext } from '../framework/useSessionState';
import { restoreLostFocus } from './focus';
import { useBackButton } from './useBackButton';
import { withActions } from './withActions';

type Props = Pick<ModalProps, 'aria-label' | 'visible' | 'children'> & { readonly onRequestClose?: () => void };

const Host = ({ visible = true, onRequestClose = () => {}, ...props }: Props) => {
  const isCovered = !useContext(VisibleContext);
  useBackButton(visible && !isCovered, onRequestClose);
  const [closed, close] = useReducer((times: number) => times + 1, 0);
  // The host modal returns the focus to the element that had it before, but that may have been removed meanwhile.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs whenever the focus may have been lost
  useEffect(() => () => restoreLostFocus(), [isCovered, closed]);
  return isCovered ? null : (
    <HostModal
      {...props}
      visible={visible}
      onRequestClose={onRequestClose}
      onDismiss={close}
      transparent
      animationType="fade"
    />
  );
};

/** Shows its children above the screen, without a backdrop. Hidden while a call or another screen covers the screen. */
export const Modal = withActions(Host, 'onRequestClose');
