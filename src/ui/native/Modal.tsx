import { Modal as HostModal, type ModalProps } from 'react-native';
import { withActions } from './withActions';

type Props = Pick<ModalProps, 'aria-label' | 'visible' | 'onRequestClose' | 'children'>;

/** Shows its children above the screen. They bring the backdrop. */
export const Modal = withActions(
  (props: Props) => <HostModal {...props} transparent animationType="fade" />,
  'onRequestClose',
);
