import { StyleSheet, Text } from 'react-native';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { Dialog } from '../../ui/native/overlay/Dialog';
import { TouchableWithoutFeedback } from '../../ui/native/TouchableWithoutFeedback';
import { Colors } from '../../ui/style/Colors';
import { Dimensions } from '../../ui/style/Dimensions';

export interface GSMDialog {
  readonly visible: boolean;
}
interface CloseGSMDialog {
  readonly __tpe: 'CloseGSMDialog';
}

/** Tells the user that the app cannot read the phone number of their SIM card. A press anywhere closes the dialog. */
export const GSMDialog = PropsAndSignal<GSMDialog, CloseGSMDialog>()({
  displayName: 'GSMDialog',
  render: ({ props: { visible }, send }) => {
    const close = () => send({ __tpe: 'CloseGSMDialog' });
    return (
      <Dialog aria-label={Labels.settings.gsmCalling} visible={visible} onRequestClose={close}>
        <TouchableWithoutFeedback onPress={close}>
          <Text role="button" style={styles.text}>
            {Labels.settings.cannotReadPhoneNumber}
          </Text>
        </TouchableWithoutFeedback>
      </Dialog>
    );
  },
});

const styles = StyleSheet.create({ text: { padding: Dimensions.space16, color: Colors.black } });
