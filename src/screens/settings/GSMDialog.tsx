import { StyleSheet, Text, View } from 'react-native';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { Modal } from '../../ui/native/Modal';
import { TouchableWithoutFeedback } from '../../ui/native/TouchableWithoutFeedback';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';

export interface GSMDialog {
  readonly visible: boolean;
}
interface CloseGSMDialog {
  readonly __tpe: 'CloseGSMDialog';
}

/** Says that the phone number cannot be read. A press anywhere closes it. */
export const GSMDialog = PropsAndSignal<GSMDialog, CloseGSMDialog>()({
  displayName: 'GSMDialog',
  render: ({ props: { visible }, send }) => {
    const close = () => send({ __tpe: 'CloseGSMDialog' });
    return (
      <Modal aria-label={Labels.settings.gsmCalling} visible={visible} onRequestClose={close}>
        <TouchableWithoutFeedback role="button" onPress={close}>
          <View style={Container.modalBackdrop}>
            <View style={[Container.dialog, styles.box]}>
              <Text style={styles.text}>{Labels.settings.cannotReadPhoneNumber}</Text>
            </View>
          </View>
        </TouchableWithoutFeedback>
      </Modal>
    );
  },
});

const styles = StyleSheet.create({
  box: { paddingBottom: Dimensions.space16 },
  text: { color: Colors.black },
});
