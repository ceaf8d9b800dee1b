import 'react-native-get-random-values'; // adds `crypto.getRandomValues`, which phones lack
