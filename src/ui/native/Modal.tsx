import { useContext, useEffect, useReducer } from 'react';
import { Modal as HostModal, type ModalProps } from 'react-native';
import { Shown } from '../framework/useSessionState';
import { findFocus } from './focus';
import { useBackButton } from './useBackButton';
import { withActions } from './withActions';

type Props = Pick<ModalProps, 'aria-label' | 'visible' | 'children'> & { readonly onRequestClose?: () => void };

const Host = ({ visible = true, onRequestClose = () => {}, ...props }: Props) => {
  const covered = !useContext(Shown);
  useBackButton(visible && !covered, onRequestClose);
  const [closed, close] = useReducer((times: number) => times + 1, 0);
  // It gives the focus back by itself, but what had it may have gone meanwhile.
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each time that it may have gone
  useEffect(() => () => findFocus(), [covered, closed]);
  return covered ? null : (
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

/** Shows its children above their screen. They bring the backdrop. While a call or another screen covers that, it waits. */
export const Modal = withActions(Host, 'onRequestClose');
