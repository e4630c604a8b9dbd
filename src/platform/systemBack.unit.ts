export {
  listenToBack as onSystemBack,
  tellBackListeners as pressSystemBack,
} from "./backListeners";
