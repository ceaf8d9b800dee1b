import 'react-native-get-random-values'; // gives phones the `crypto.getRandomValues` that browsers have
