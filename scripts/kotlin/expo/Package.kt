package expo.modules.core.interfaces

import android.app.Application
import android.content.Context

interface Package {
  fun createApplicationLifecycleListeners(context: Context): List<ApplicationLifecycleListener> =
    emptyList()
}

interface ApplicationLifecycleListener {
  fun onCreate(application: Application) {}
}
