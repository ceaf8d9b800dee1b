import { useContext, useEffect } from 'react';
import { Modal as HostModal, type ModalProps } from 'react-native';
import { Shown } from '../framework/useSessionState';
import { findFocus } from './focus';
import { useBackButton } from './useBackButton';
import { withActions } from './withActions';

type Props = Pick<ModalProps, 'aria-label' | 'visible' | 'children'> & { readonly onRequestClose?: () => void };

const Host = ({ visible = true, onRequestClose = () => {}, ...props }: Props) => {
  const covered = !useContext(Shown);
  useBackButton(visible && !covered, onRequestClose);
  // It held the focus until now.
  useEffect(() => {
    if (visible && covered) findFocus();
  }, [visible, covered]);
  return covered ? null : (
    <HostModal {...props} visible={visible} onRequestClose={onRequestClose} transparent animationType="fade" />
  );
};

/** Shows its children above their screen. They bring the backdrop. While a call or another screen covers that, it waits. */
export const Modal = withActions(Host, 'onRequestClose');
