import { Modal as HostModal, type ModalProps } from 'react-native';
import { useBackButton } from './useBackButton';
import { withActions } from './withActions';

type Props = Pick<ModalProps, 'aria-label' | 'visible' | 'children'> & { readonly onRequestClose?: () => void };

const Host = ({ visible = true, onRequestClose = () => {}, ...props }: Props) => {
  useBackButton(visible, onRequestClose);
  return <HostModal {...props} visible={visible} onRequestClose={onRequestClose} transparent animationType="fade" />;
};

/** Shows its children above the screen. They bring the backdrop. */
export const Modal = withActions(Host, 'onRequestClose');
